#pragma once
// A number that tells whether anything of many values has changed.
#include <bit>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <span>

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
  void add_bytes(std::span<const uint8_t> bytes) {
    uint64_t word;
    for (; bytes.size() >= sizeof word; bytes = bytes.subspan(sizeof word)) {
      std::memcpy(&word, bytes.data(), sizeof word);
      mix(word);
    }
    word = 0;
    for (const uint8_t byte : bytes) word = word << 8 | byte;
    if (!bytes.empty()) mix(word);
  }
  uint64_t value() const { return value_; }

 private:
  void mix(uint64_t number) {
    value_ = (value_ ^ number) * 0x9E3779B97F4A7C15;
    value_ ^= value_ >> 32;
  }
  uint64_t value_ = 1;
};

}  // namespace tevk
