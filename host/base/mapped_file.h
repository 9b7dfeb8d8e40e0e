#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

namespace tevk {

/// The bytes of a file as the system keeps them, without a copy. For files that stay as they are while they are in use.
class MappedFile {
 public:
  MappedFile() = default;
  explicit MappedFile(const std::string& path);
  MappedFile(MappedFile&& other) noexcept
      : is_open_(std::exchange(other.is_open_, false)), bytes_(std::exchange(other.bytes_, {})) {}
  MappedFile& operator=(MappedFile&& other) noexcept {
    std::swap(is_open_, other.is_open_);
    std::swap(bytes_, other.bytes_);
    return *this;
  }
  ~MappedFile();

  /// False when there is no such file, or it can't be read.
  bool is_open() const { return is_open_; }
  std::span<const uint8_t> bytes() const { return bytes_; }

 private:
  bool is_open_ = false;
  std::span<const uint8_t> bytes_;
};

}  // namespace tevk
