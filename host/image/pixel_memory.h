#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace tevk {

struct FreePixels {
  std::size_t mapped = 0;  // bytes from the system; 0 for memory of the heap
  void operator()(uint8_t* bytes) const;
};

/// Bytes that are 0 at first. Those of large images come from the system in large pages, which are touched for the
/// first time much faster than many small ones.
class PixelMemory {
 public:
  PixelMemory() = default;
  explicit PixelMemory(std::size_t size);
  PixelMemory(const PixelMemory& other);
  PixelMemory(PixelMemory&& other) noexcept : bytes_(std::move(other.bytes_)), size_(std::exchange(other.size_, 0)) {}
  PixelMemory& operator=(PixelMemory other) noexcept;

  uint8_t* data() const { return bytes_.get(); }
  std::size_t size() const { return size_; }

 private:
  std::unique_ptr<uint8_t, FreePixels> bytes_;
  std::size_t size_ = 0;
};

}  // namespace tevk
