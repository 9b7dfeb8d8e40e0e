#pragma once
#include <algorithm>
#include <cstdint>

namespace tevk {

/// How two areas lie on each other, by their sizes and that of what they have in common.
struct AreaOverlap {
  AreaOverlap(int64_t both, int64_t a, int64_t b)
      : common(static_cast<float>(both)),
        smaller(static_cast<float>(std::min(a, b))),
        larger(static_cast<float>(std::max(a, b))) {}

  /// How much of the smaller one lies in the larger one.
  float covered() const { return common / smaller; }
  /// 1 for areas that are the same.
  float likeness() const { return 2 * common / (smaller + larger); }
  /// The smaller one means to lie in the larger one.
  bool is_inside() const {
    constexpr float kSmall = 0.15f, kHalf = 0.5f;
    return (smaller / larger <= kSmall && covered() >= kHalf) || covered() >= kCover;
  }

  static constexpr float kCover = 0.9f;  // nearly all
  float common;
  float smaller;
  float larger;
};

}  // namespace tevk
