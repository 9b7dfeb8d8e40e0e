#pragma once
// A number that tells whether anything of many values has changed.
#include <bit>
#include <concepts>
#include <cstdint>

namespace tevk {

class Fingerprint {
 public:
  template <std::integral... Numbers>
  void add(Numbers... numbers) {
    (mix(static_cast<uint64_t>(numbers)), ...);
  }
  void add(const void* record) { mix(std::bit_cast<uintptr_t>(record)); }
  /// As one number: two steps in one.
  void add_pair(int a, int b) { mix(uint64_t{static_cast<uint32_t>(a)} << 32 | static_cast<uint32_t>(b)); }
  uint64_t value() const { return value_; }

 private:
  void mix(uint64_t number) {
    value_ = (value_ ^ number) * 0x9E3779B97F4A7C15;
    value_ ^= value_ >> 32;
  }
  uint64_t value_ = 1;
};

}  // namespace tevk
