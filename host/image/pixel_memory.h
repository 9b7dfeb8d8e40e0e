#pragma once
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <utility>

namespace tevk {

/// The bytes of an image. The heap keeps those of one for the next.
class PixelMemory {
 public:
  enum class Content { zeros, anything };

  PixelMemory() = default;
  PixelMemory(std::size_t size, Content content);
  PixelMemory(const PixelMemory& other);
  PixelMemory(PixelMemory&& other) noexcept : bytes_(std::move(other.bytes_)), size_(std::exchange(other.size_, 0)) {}
  PixelMemory& operator=(PixelMemory other) noexcept;

  uint8_t* data() const { return bytes_.get(); }
  std::size_t size() const { return size_; }
  /// Gives back what lies behind the first `size` bytes.
  void shrink(std::size_t size);

 private:
  struct Free {
    void operator()(uint8_t* bytes) const { std::free(bytes); }
  };
  std::unique_ptr<uint8_t, Free> bytes_;
  std::size_t size_ = 0;
};

}  // namespace tevk
