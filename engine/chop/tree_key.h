#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>

namespace tevk {

/// What a cost tree of the model is asked by: a number in digits that have a radix each, the most significant first.
/// Who makes the tree counts by the same keys, and splits it by their digits.
struct TREE_KEY {
  struct Digit {
    int value;
    int radix;
  };
  static Digit bit(bool value) { return {value, 2}; }

  TREE_KEY() = default;
  TREE_KEY(std::initializer_list<Digit> digits) {
    std::size_t place = 0;
#pragma GCC unroll 13  // radices are constants wherever keys are made
    for (const auto& [value, radix] : digits) {
      number = number * radix + std::clamp(value, 0, radix - 1);
      radices[place++] = static_cast<uint8_t>(radix);
    }
  }

  int number = 0;
  std::array<uint8_t, 13> radices{};  // zeros after the last
};

}  // namespace tevk
