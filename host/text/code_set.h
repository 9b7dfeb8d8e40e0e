#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace tevk {

/// Characters that are asked for often: a bit tells those of ASCII.
class CodeSet {
 public:
  explicit constexpr CodeSet(std::u16string_view codes) : codes_(codes) {
    for (const char16_t code : codes)
      if (code < 128) ascii_[code / 64] |= uint64_t{1} << code % 64;
  }
  constexpr bool has(char16_t code) const {
    return code < 128 ? ascii_[code / 64] >> code % 64 & 1 : codes_.find(code) != codes_.npos;
  }

 private:
  std::u16string_view codes_;
  std::array<uint64_t, 2> ascii_{};
};

}  // namespace tevk
