#pragma once
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace tevk {

/// e to the power of x, the same on every machine: the standard library's method depends on the processor.
inline double exponential(double x) {
  x = std::clamp(x, -700.0, 700.0);
  const double doublings = std::floor(x * std::numbers::log2e + 0.5);
  const double rest = x - doublings * std::numbers::ln2;
  double sum = 1;
  double term = 1;
  for (int i = 1; i <= 12; ++i) sum += term *= rest / i;
  return sum * std::bit_cast<double>(static_cast<uint64_t>(1023 + static_cast<int64_t>(doublings)) << 52);
}

}  // namespace tevk
