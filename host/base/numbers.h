#pragma once
// Arithmetic whose exact rounding decides comparisons.
#include <algorithm>
#include <array>
#include <cstdint>

namespace tevk {

/// The product as thresholds are compared: computed in double, kept in single precision.
constexpr float dblmuldbl(double a, double b) { return static_cast<float>(a * b); }

/// Whether two values agree within a factor (1 or more). Zero agrees only with zero, and signs must match.
constexpr bool approximately_equal_double(double a, double b, double factor) {
  if (a == b) return true;
  if (a < 0 && b < 0) return std::min(a, b) >= factor * std::max(a, b);
  return a > 0 && b > 0 && std::max(a, b) <= factor * std::min(a, b);
}
constexpr bool approximately_equal_int(int a, int b, double factor) { return approximately_equal_double(a, b, factor); }

/// Adds a half and truncates toward zero: the nearest whole number above 0, one too high below it (-3 becomes -2).
constexpr int trunc_plus_half(double value) { return static_cast<int>(value + 0.5); }
/// The nearest whole number; halves go away from zero.
constexpr int round_half_away(double value) { return static_cast<int>(value < 0 ? value - 0.5 : value + 0.5); }

/// Whether one is above zero and the other below.
constexpr bool opposed(int a, int b) { return (a > 0 && b < 0) || (a < 0 && b > 0); }

/// Whole parts of the square roots of 0 to 1023.
inline constexpr std::array<int8_t, 1024> sqrt_tab = [] {
  std::array<int8_t, 1024> roots{};
  int root = 0;
  for (int i = 0; i < 1024; ++i) {
    if ((root + 1) * (root + 1) <= i) ++root;
    roots[i] = static_cast<int8_t>(root);
  }
  return roots;
}();

}  // namespace tevk
