#pragma once
#include <cstring>
#include <filesystem>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/csel/csel_records.h"

namespace tevk {

/// A block of a data file while it is put together.
class CselBlock {
 public:
  /// Lists begin at multiples of four bytes.
  template <class T>
  CSEL_SECTION add(const std::vector<T>& list) {
    static_assert(std::is_trivially_copyable_v<T>);
    bytes_.resize((bytes_.size() + 3) / 4 * 4);
    const CSEL_SECTION section{.offset = static_cast<int16_t>(size()),
                               .size = static_cast<int16_t>(list.size() * sizeof(T))};
    const auto bytes = std::as_bytes(std::span(list));
    bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
    return section;
  }
  /// Puts a record at the start, for which room was left.
  template <class T>
  void set_header(const T& record) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(bytes_.data(), &record, sizeof record);
  }
  static CselBlock with_room(int header_size) {
    CselBlock block;
    block.bytes_.resize(header_size);
    return block;
  }

  int size() const { return static_cast<int>(bytes_.size()); }
  std::span<const std::byte> bytes() const { return bytes_; }

 private:
  std::vector<std::byte> bytes_;
};

/// Throws std::runtime_error when the blocks are too many or too large, or the file can't be written.
void write_csel_file(const std::filesystem::path& path, std::span<const CselBlock> blocks);

}  // namespace tevk
