/*
 * Takes bytes for an image from the heap, zeroed or as they come, and copies, swaps or shortens
 * them; a size of 0 takes no block.
 */
#include "host/image/pixel_memory.h"

#include <cstring>
#include <new>

namespace tevk {

PixelMemory::PixelMemory(std::size_t size, Content content) : size_(size) {
  if (size == 0) return;
  bytes_.reset(static_cast<uint8_t*>(content == Content::zeros ? std::calloc(size, 1) : std::malloc(size)));
  if (!bytes_) throw std::bad_alloc();
}

PixelMemory::PixelMemory(const PixelMemory& other) : PixelMemory(other.size_, Content::anything) {
  if (size_ > 0) std::memcpy(data(), other.data(), size_);
}

void PixelMemory::shrink(std::size_t size) {
  if (size == 0 || size >= size_) return;
  if (void* const bytes = std::realloc(bytes_.get(), size)) {
    // realloc has already dealt with the old block, so it's let go without being freed. If realloc
    // fails, that block stays and only the size drops.
    static_cast<void>(bytes_.release());
    bytes_.reset(static_cast<uint8_t*>(bytes));
  }
  size_ = size;
}

PixelMemory& PixelMemory::operator=(PixelMemory other) noexcept {
  std::swap(bytes_, other.bytes_);
  std::swap(size_, other.size_);
  return *this;
}

}  // namespace tevk
