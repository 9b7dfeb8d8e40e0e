// What the heights of a font's letters tell about its size.
#include "engine/model/fonts/font_statistics.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Capitals must be higher than x by more than this factor and these pixels.
DOUBLE_THRESHOLD least_cap_factor{1.0};
DOUBLE_THRESHOLD least_cap_excess{1.0};
INT_THRESHOLD cap_height_from_both_cases{0};

constexpr double kCapPerX = 1.4;
constexpr double kXPerCap = 0.71428573;

/// Whether measured x of one font are higher than measured capitals of the other.
bool x_exceeds_capitals(const FONT_RECORD& x_font, const FONT_RECORD& cap_font) {
  const StatBlock& x = x_font.heights[kXHeight];
  const StatBlock& capitals = cap_font.heights[kCapHeight];
  return x.is_measured() && capitals.is_measured() && x.mean > capitals.mean;
}

}  // namespace

void font_fix_height_ratio(FONT_RECORD& font) {
  StatBlock& x = font.heights[kXHeight];
  StatBlock& capitals = font.heights[kCapHeight];
  if (x.mean * least_cap_factor + least_cap_excess < capitals.mean) return;
  const bool trust_x = x.is_measured() && x.count >= capitals.count;
  StatBlock& doubtful = trust_x ? capitals : x;
  const double estimate = trust_x ? x.mean * kCapPerX : capitals.mean * kXPerCap;
  doubtful = {};
  stat_block_add(doubtful, estimate, true);
}
void fix_font_height_ratios(const DLIST<FONT_RECORD>& fonts) {
  for (FONT_RECORD* font : fonts) font_fix_height_ratio(*font);
}

bool font_heights_compatible(const FONT_RECORD& a, const FONT_RECORD& b) {
  return !x_exceeds_capitals(a, b) && !x_exceeds_capitals(b, a);
}

FontSizes font_get_sizes(const FONT_RECORD& font) {
  const StatBlock& x = font.heights[kXHeight];
  const StatBlock& capitals = font.heights[kCapHeight];
  const StatBlock& upper = font.heights[kUpperCaseHeight];
  const StatBlock& ascenders = font.heights[kAscenderHeight];
  const StatBlock& depth = font.heights[kDepth];
  double cap_height = capitals.mean;
  if (cap_height_from_both_cases && upper.is_measured() && ascenders.is_measured()) {
    cap_height = (upper.mean + ascenders.mean) * 0.5;
  }
  return {.x_height = trunc_plus_half(x.mean),
          .cap_height = trunc_plus_half(cap_height),
          .depth = trunc_plus_half(depth.mean),
          .x_height_estimated = !x.is_measured(),
          .cap_height_estimated = !capitals.is_measured()};
}

}  // namespace tevk
