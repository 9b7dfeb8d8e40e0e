#include "host/image/pixel_memory.h"

#include <sys/mman.h>

#include <cstdlib>
#include <cstring>
#include <new>

namespace tevk {
namespace {

constexpr std::size_t kLargePage = std::size_t{1} << 21;

std::size_t whole_pages(std::size_t size) { return (size + kLargePage - 1) / kLargePage * kLargePage; }

/// Starts at a border of large pages: more is asked for, and what lies outside given back.
uint8_t* map_pages(std::size_t size) {
  void* all = mmap(nullptr, size + kLargePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (all == MAP_FAILED) throw std::bad_alloc();
  auto* const first = static_cast<uint8_t*>(all);
  const std::size_t before = (kLargePage - reinterpret_cast<uintptr_t>(first) % kLargePage) % kLargePage;
  if (before > 0) munmap(first, before);
  munmap(first + before + size, kLargePage - before);
  madvise(first + before, size, MADV_HUGEPAGE);
  return first + before;
}

enum class Content { zeros, anything };

std::unique_ptr<uint8_t, FreePixels> take_memory(std::size_t size, Content content) {
  if (size == 0) return {};
  if (size >= kLargePage / 2) {
    const std::size_t mapped = whole_pages(size);
    return {map_pages(mapped), FreePixels{mapped}};
  }
  void* const bytes = content == Content::zeros ? std::calloc(size, 1) : std::malloc(size);
  if (!bytes) throw std::bad_alloc();
  return {static_cast<uint8_t*>(bytes), FreePixels{}};
}

}  // namespace

PixelMemory::PixelMemory(std::size_t size) : bytes_(take_memory(size, Content::zeros)), size_(size) {}

PixelMemory::PixelMemory(const PixelMemory& other)
    : bytes_(take_memory(other.size_, Content::anything)), size_(other.size_) {
  if (size_ > 0) std::memcpy(data(), other.data(), size_);
}

PixelMemory& PixelMemory::operator=(PixelMemory other) noexcept {
  std::swap(bytes_, other.bytes_);
  std::swap(size_, other.size_);
  return *this;
}

void FreePixels::operator()(uint8_t* bytes) const {
  if (mapped > 0) {
    munmap(bytes, mapped);
  } else {
    std::free(bytes);
  }
}

}  // namespace tevk
