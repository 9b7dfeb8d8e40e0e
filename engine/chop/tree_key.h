#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>

namespace tevk {

/// What a cost tree of the model is asked by: digits that have a radix each, the most significant first. Who makes the
/// tree counts by the same keys, and splits it by their digits.
struct TREE_KEY {
  struct Digit {
    int value;
    int radix;
  };
  static Digit bit(bool value) { return {value, 2}; }
  using Digits = std::array<uint8_t, 16>;  // zeros after the last

  TREE_KEY() = default;
  TREE_KEY(std::initializer_list<Digit> key) {
    std::size_t place = 0;
#pragma GCC unroll 13  // radices are constants wherever keys are made
    for (const auto& [value, radix] : key) {
      digits[place] = static_cast<uint8_t>(std::clamp(value, 0, radix - 1));
      radices[place++] = static_cast<uint8_t>(radix);
    }
  }

  int number() const {
    int number = 0;
    for (std::size_t i = 0; i < radices.size() && radices[i] > 0; ++i) number = number * radices[i] + digits[i];
    return number;
  }

  Digits digits{};
  Digits radices{};
};

}  // namespace tevk
