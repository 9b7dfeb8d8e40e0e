/*
 * Compares the statistics of two fonts without changing them. Heights and stroke widths go through
 * t tests first, with tolerances or ratios where these leave room for doubt. The character
 * comparison sums a verdict for each shared letter or digit, and turns to the strokes when the sum
 * is zero. Missing measurements generally yield no verdict instead of a difference, though heights
 * can't agree without a common x height or cap height.
 */
#include "engine/recog/fonts/font_comparison.h"

#include <algorithm>
#include <cmath>

#include "engine/recog/recog_context.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// Strokes and inks within the first factor are the same; beyond the second they differ.
DOUBLE_THRESHOLD fontmgr_stroke_ratio_same{1.125};
DOUBLE_THRESHOLD fontmgr_stroke_ratio_near{1.165};
INT_THRESHOLD fontmgr_stroke_abs_test{0};
DOUBLE_THRESHOLD fontmgr_stroke_abs_tolerance{0.5};  // pixels
// At 2.0 a difference in ink may range from minus one to plus two times the difference in outline
// and still count as an effect of print.
DOUBLE_THRESHOLD fontmgr_local_diff_factor{2.0};

// A few equal samples have no spread, and without a floor the slightest difference between two
// fonts would look certain.
constexpr float kLeastHeightSpread = 0.5F;
constexpr float kLeastStrokeSpread = 0.05F;
// The tests ask for more than this, and two samples lose two degrees of freedom, so the fonts need
// at least seven measurements between them.
constexpr int kFewestForRatios = 4;  // degrees of freedom

struct HeightPair {
  Sameness sameness = Sameness::undecided;
  float difference = 0;
  bool measured = false;  // in both fonts

  // A height that one font lacks never counts as a difference.
  bool differs_by_more(int tolerance) const { return measured && difference > static_cast<float>(tolerance); }
};
HeightPair compare_height(FontHeight height, const FONT_RECORD& a, const FONT_RECORD& b) {
  const StatBlock& of_a = a.heights[height];
  const StatBlock& of_b = b.heights[height];
  if (!of_a.is_measured() || !of_b.is_measured()) return {};
  return {t_test_two_means(summary_of(of_a), summary_of(of_b), kLeastHeightSpread), std::abs(of_a.mean - of_b.mean),
          true};
}

// With the default factors, 100 and 112 are the same, 100 and 115 undecided, and 100 and 120
// different.
Sameness by_ratio(float a, float b) {
  if (approximately_equal_double(a, b, fontmgr_stroke_ratio_same)) return Sameness::same;
  return approximately_equal_double(a, b, fontmgr_stroke_ratio_near) ? Sameness::undecided : Sameness::different;
}

/// The difference in ink is what darker or lighter print along the outlines makes of one character.
bool is_explained_by_print(const FONT_CLASS_STATS& a, const FONT_CLASS_STATS& b) {
  const double print = static_cast<double>(a.outline.mean) - b.outline.mean;
  // For an outline difference of 10 the range is -10 to 20. For -10 the ends swap, which is why
  // the return line sorts them.
  const double from = (1 - fontmgr_local_diff_factor) * print;
  const double to = fontmgr_local_diff_factor * print;
  const double difference = static_cast<double>(a.area.mean) - b.area.mean;
  return std::min(from, to) <= difference && difference <= std::max(from, to);
}

// Below the 80% bound of the t test the inks are the same, and above the 99% bound they differ
// unless print explains it. Between the two the ratio decides, given enough samples. The caller
// must ensure at least one degree of freedom.
Sameness compare_character(const FONT_CLASS_STATS& a, const FONT_CLASS_STATS& b, bool use_outlines) {
  const SampleSummary in_a = summary_of(a.area);
  const SampleSummary in_b = summary_of(b.area);
  const int freedom = in_a.count + in_b.count - 2;
  const double distance = std::abs(student_distance(in_a, in_b, 0));
  if (distance < student_t80(freedom)) return Sameness::same;
  if (distance > student_t99(freedom)) {
    return use_outlines && is_explained_by_print(a, b) ? Sameness::undecided : Sameness::different;
  }
  return freedom > kFewestForRatios ? by_ratio(in_a.mean, in_b.mean) : Sameness::undecided;
}

}  // namespace

// A clear difference in x height or in one of the four height classes refuses at once. A clear
// match needs both the x height and one of those classes; anything less falls to the pixel
// tolerances.
bool fonts_heights_agree(const FONT_RECORD& a, const FONT_RECORD& b) {
  const HeightPair x = compare_height(kXHeight, a, b);
  const HeightPair cap = compare_height(kCapHeight, a, b);
  if (x.sameness == Sameness::different) return false;
  // Starts at the lowest value so that the first measured class replaces it. One match is then
  // enough, since a class that differs has already returned.
  Sameness best = Sameness::different;
  bool any_class = false;
  for (FontHeight height : {kDigitHeight, kUpperCaseHeight, kAscenderHeight, kTallHeight}) {
    const HeightPair pair = compare_height(height, a, b);
    if (!pair.measured) continue;
    if (pair.sameness == Sameness::different) return false;
    best = std::max(best, pair.sameness);
    any_class = true;
  }
  if (!x.measured && !cap.measured) return false;
  if (x.sameness == Sameness::same && any_class && best == Sameness::same) return true;
  // For a mean x height of 32 in the first font, x heights may differ by 3 pixels and cap heights
  // by (3 * 3 + 1) / 2 = 5. The least tolerance is 1 pixel, for small print.
  const int tolerance = std::max(trunc_plus_half(0.09375 * a.heights[kXHeight].mean), 1);
  return !x.differs_by_more(tolerance) && !cap.differs_by_more((3 * tolerance + 1) / 2);
}

Sameness fonts_stroke_compare(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines) {
  const SampleSummary in_a = summary_of(a.stroke_width);
  const SampleSummary in_b = summary_of(b.stroke_width);
  if (in_a.count + in_b.count - 2 <= kFewestForRatios || in_a.count < 1 || in_b.count < 1) return Sameness::undecided;
  const Sameness by_test = t_test_two_means(in_a, in_b, kLeastStrokeSpread);
  if (by_test != Sameness::undecided) return by_test;
  // Replaces the ratios by a fixed limit in pixels, and never answers undecided. It is off by
  // default and also needs `use_outlines`.
  if (fontmgr_stroke_abs_test && use_outlines) {
    return std::abs(in_a.mean - in_b.mean) < fontmgr_stroke_abs_tolerance ? Sameness::same : Sameness::different;
  }
  return by_ratio(in_a.mean, in_b.mean);
}

int font_class_distance(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines) {
  int net = 0;
  const int class_count = static_cast<int>(std::min(a.classes.size(), b.classes.size()));
  for (int id = 0; id < class_count; ++id) {
    const FONT_CLASS_STATS* in_a = font_class(a, id);
    const FONT_CLASS_STATS* in_b = font_class(b, id);
    if (!in_a || !in_b || !in_a->area.is_measured() || !in_b->area.is_measured()) continue;
    // One sample in each font leaves 1 + 1 - 2 = 0 degrees of freedom, too few for
    // `compare_character`.
    if (in_a->area.count + in_b->area.count <= 2) continue;
    const CHOICE* character = classind_entry(recog_context().model.classes, id);
    if (!character || !ChrUIsAlNum(character->codes[0])) continue;
    // Relies on the values -1, 0 and 1 of `Sameness`: five characters that match and two that
    // differ add 3.
    net += static_cast<int>(compare_character(*in_a, *in_b, use_outlines));
  }
  // Zero means a tie or no comparable characters, and the strokes then give -1, 0 or 1.
  return net != 0 ? net : static_cast<int>(fonts_stroke_compare(a, b, use_outlines));
}

}  // namespace tevk
