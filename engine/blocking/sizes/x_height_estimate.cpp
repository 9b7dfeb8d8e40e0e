/*
 * Turns histograms of letter heights into a text size: x-height, cap height and descender, with
 * the samples behind them. If enough letters of one kind are known, that height is measured first
 * and the other sought at a plausible ratio to it. Otherwise the main peak is judged by what lies
 * above and below it, and a weak result gets negative counts. The descender comes after the
 * heights because its range depends on them.
 */
#include <algorithm>

#include "engine/blocking/sizes/height_histograms.h"
#include "engine/model/codes/page_languages.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kLeadingShare = 0.25;   // of the heights, that a kind of letter needs to be trusted first
constexpr int kMargin = 1;               // samples
constexpr double kRivalShare = 0.1;      // of the samples, that the evidence must exceed
constexpr double kLeastLowerPeak = 0.2;  // of the main peak

bool is_cap_ratio(double ratio) { return kLeastCapToX <= ratio && ratio <= kLargestCapToX; }

/// The lowest peak that the test accepts, or kNoMode.
template <class Test>
int first_mode(const HISTOGRAM& heights, const Test& accepts, int above = HISTOGRAM::kNoMode) {
  int mode = heights.next_mode(above);
  while (mode != HISTOGRAM::kNoMode && !accepts(mode)) mode = heights.next_mode(mode);
  return mode;
}

/// The fullest peak that the test accepts, so that a few letters like 't' don't stand for the capitals; or kNoMode.
template <class Test>
int main_mode(const HISTOGRAM& heights, const Test& accepts) {
  int main = HISTOGRAM::kNoMode;
  for (int mode = heights.next_mode(main); mode != HISTOGRAM::kNoMode; mode = heights.next_mode(mode)) {
    // Of two equally full peaks the lower one stays, as a later one must be strictly fuller.
    if (accepts(mode) && (main == HISTOGRAM::kNoMode || heights.count(mode) > heights.count(main))) main = mode;
  }
  return main;
}

/// How far cap heights may spread without reaching down to the x-height.
double cap_tolerance(double cap_to_x) {
  // Close to the x-height the tolerance shrinks to the gap that is left. If both spreads were 0.1,
  // a ratio of 1.15 would leave 0.05 and a ratio of 1.3 the full 0.1.
  return cap_to_x < 1 + kXHeightSpread + kCapHeightSpread ? cap_to_x - (1 + kXHeightSpread) : kCapHeightSpread;
}

void measure_cap(TEXT_SIZE& size, int centre, const HEIGHT_HISTOGRAMS& heights, const HISTOGRAM* weighted) {
  const double tolerance = cap_tolerance(centre / size.x_height);
  measure_height_window(size, SizeHeight::cap, {centre, tolerance, &heights.all, weighted});
}

/// The small letters are known best: the capitals follow from them.
void estimate_x_first(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  measure_height_window(size, SizeHeight::x, {heights.x.modian(), kXHeightSpread, &heights.all, &heights.x});
  const auto is_cap = [&](int mode) { return is_cap_ratio(mode / size.x_height); };
  // Peaks of known tall letters go before peaks of unidentified members, even if those are fuller.
  // With neither, the cap samples are emptied so that the size keeps no older ones.
  if (int mode = first_mode(heights.tall, is_cap); mode != HISTOGRAM::kNoMode) {
    measure_cap(size, mode, heights, &heights.tall);
  } else if (mode = first_mode(heights.all, is_cap); mode != HISTOGRAM::kNoMode) {
    measure_cap(size, mode, heights, nullptr);
  } else {
    set_samples(size, SizeHeight::cap, {});
  }
}

/// What was measured as capitals may be small ones, beside real capitals.
void mark_small_caps(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  const int taller = first_mode(
      heights.all, [&](int mode) { return is_cap_ratio(mode / size.cap_height); }, static_cast<int>(size.cap_height));
  if (taller == HISTOGRAM::kNoMode) return;
  const int from = trunc_plus_half((1 - kXHeightSpread) * taller);
  const int to = trunc_plus_half((1 + kXHeightSpread) * taller);
  // A known tall letter in both histograms counts kLetterWeight + 1. The taller peak must outweigh
  // the small letters found before the measured capitals pass for small ones.
  const int support = kLetterWeight * heights.tall.range_count(from, to) + heights.all.range_count(from, to);
  if (support > size.x_count) size.flags.set(TextSizeFlag::small_capitals);
}

void estimate_cap_first(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  measure_height_window(size, SizeHeight::cap, {heights.tall.modian(), kXHeightSpread, &heights.all, &heights.tall});
  const auto is_x = [&](int mode) { return is_cap_ratio(size.cap_height / mode); };
  if (const int mode = first_mode(heights.x, is_x); mode != HISTOGRAM::kNoMode) {
    measure_height_window(size, SizeHeight::x, {mode, kXHeightSpread, &heights.all, &heights.x});
  } else {
    set_samples(size, SizeHeight::x, {});
  }
  // Too few small letters: with a cap_count of 20 the bound is 1 + 5, so an x_count below 6 leads
  // to a second search among all members. Its result is measured apart and replaces the first if
  // it has more samples.
  if (kMargin + dblmuldbl(kLeadingShare, size.cap_count) > size.x_count) {
    if (const int mode = first_mode(heights.all, is_x); mode != HISTOGRAM::kNoMode) {
      TEXT_SIZE other;
      measure_height_window(other, SizeHeight::x, {mode, kXHeightSpread, &heights.all});
      if (other.x_count > size.x_count) set_samples(size, SizeHeight::x, samples_of(other, SizeHeight::x));
    }
  }
  mark_small_caps(heights, size);
}

/// The members around a peak: all, and those whose letter is known.
struct PeakSupport {
  int all = 0;
  int x = 0;
  int tall = 0;
};
PeakSupport support_of(const HEIGHT_HISTOGRAMS& heights, int peak, double upper_spread = kXHeightSpread) {
  // A peak that doesn't exist supports nothing, so its terms drop out of the sums below.
  if (peak == HISTOGRAM::kNoMode) return {};
  const int from = trunc_plus_half((1 - kXHeightSpread) * peak);
  const int to = trunc_plus_half((1 + upper_spread) * peak);
  return {heights.all.range_count(from, to), heights.x.range_count(from, to), heights.tall.range_count(from, to)};
}

/// Whether two peaks are strong beside each other. Without a known letter each needs one sample more.
bool are_both_strong(int a, int b, int known_letters) {
  // Beside a peak of 10 the other needs 3 members, since 2 isn't more than 1 + 1; if no letter is
  // known it needs 4.
  const int margin = kMargin + (known_letters == 0 ? 1 : 0);
  return a > margin + dblmuldbl(kRivalShare, b) && b > margin + dblmuldbl(kRivalShare, a);
}

void make_tentative(TEXT_SIZE& size) {
  // A negative count marks a size as tentative until settle_text_sizes merges or drops it. Tests
  // against zero still see it as present.
  size.x_count = -size.x_count;
  size.cap_count = -size.cap_count;
}

/// Few letters are known: the main peak is that of the small letters when more speaks for a higher peak than for a
/// lower one.
void estimate_by_modian(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  constexpr int W = kLetterWeight;
  const bool is_cyrillic = language_group_flags() & kCyrillicLanguages;
  const int peak = heights.all.modian();
  // At least 1, so the division in the test for the lower peak can't be by zero. Beside a main
  // peak of 10, a Cyrillic lower peak needs 2 members.
  const double peak_count = std::max(heights.all.count(peak), 1);
  const int upper = main_mode(heights.all, [&](int mode) { return is_cap_ratio(static_cast<double>(mode) / peak); });
  const int lower = main_mode(heights.all, [&](int mode) {
    return is_cap_ratio(static_cast<double>(peak) / mode) &&
           (!is_cyrillic || heights.all.count(mode) / peak_count >= kLeastLowerPeak);
  });
  const PeakSupport at = support_of(heights, peak);
  const PeakSupport above = support_of(heights, upper, kCapHeightSpread);
  const PeakSupport below = support_of(heights, lower);

  // Positive means small letters at the peak, negative capitals. One small letter known at the
  // peak adds W * W + W, and one tall letter takes off as much. With no letter known, 4 members
  // above and 2 below give 2, so the peak is the x-height.
  const int evidence = W * (W * (at.x - at.tall) - at.tall - below.x + at.x + above.tall) - below.all + above.all;
  const bool is_lone_member = at.all == 1 && at.x == 0 && at.tall == 0 && below.all == 0 && size.x_height > 0;
  const bool as_expected = evidence == 0 && (is_cyrillic || is_lone_member);
  if (evidence > 0 || as_expected) {
    // On a tie the window is centred on the x-height that the caller put into the size, not on the
    // peak.
    const int centre = as_expected ? static_cast<int>(size.x_height) : peak;
    measure_height_window(size, SizeHeight::x, {centre, kXHeightSpread, &heights.all, &heights.x});
    if (above.all > 0) measure_cap(size, upper, heights, &heights.x);
    // If the windows caught nothing, the expected x-height stays as a single sample.
    if (size.x_count == 0 && size.cap_count == 0) {
      set_samples(size, SizeHeight::x, {size.x_height, size.x_height * size.x_height, 1});
    }
    const int both = above.all + at.all;
    // Known letters, many members or two strong peaks each suffice. With 10 members in both peaks,
    // 3 small letters known at the main one are enough, as 3 exceeds 1 + 1.
    const bool is_sure = at.x - W * at.tall + above.tall > kMargin + dblmuldbl(kRivalShare, both) ||
                         both > 2 * kKnownCount || are_both_strong(at.all, above.all, at.x + above.tall);
    if (!is_sure) make_tentative(size);
    return;
  }

  measure_height_window(size, SizeHeight::cap, {peak, kXHeightSpread, &heights.all, &heights.x});
  if (below.all > 0) {
    measure_height_window(size, SizeHeight::x, {lower, kXHeightSpread, &heights.all, &heights.x});
  }
  const int both = below.all + at.all;
  // Members above the peak speak against capitals, so they raise the number needed: more than 2 *
  // kKnownCount with none above, more than 5 * kKnownCount with three.
  const bool is_sure = at.tall - W * at.x + below.x > kMargin + dblmuldbl(kRivalShare, both) ||
                       both > (above.all + 2) * kKnownCount || are_both_strong(below.all, at.all, at.tall + below.x);
  if (!is_sure) make_tentative(size);
  mark_small_caps(heights, size);
}

/// The mean depth of what hangs below the baseline as far as descenders do.
void estimate_descender(const HISTOGRAM& depths, TEXT_SIZE& size) {
  size.descender = 0;
  size.descender_count = 0;
  if (size.x_count == 0 && size.cap_count == 0) return;
  // With capitals alone the x-height is derived from them. At an x-height of 20, depths from 5 to
  // 15 count as descenders.
  const double x_height = size.x_count != 0 ? size.x_height : size.cap_height / kCapToX;
  const float least = dblmuldbl(0.25, x_height);
  const float largest = dblmuldbl(0.75, x_height);
  size.descender_count = depths.range_count(least, largest);
  size.descender = depths.range_mean(least, largest);
}

void mark_two_sizes(const HISTOGRAM& tall, TEXT_SIZE& size) {
  const double main = tall.modian();
  const int taller = first_mode(
      tall, [&](int mode) { return is_cap_ratio(mode / main); }, tall.modian());
  if (taller != HISTOGRAM::kNoMode) size.flags.set(TextSizeFlag::two_sizes);
}

}  // namespace

void estimate_text_size(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  const int x_total = heights.x.total_count();
  const int tall_total = heights.tall.total_count();
  // Of 12 members more than 1 + 3 must be of one kind, so 5 small letters suffice. On a tie with
  // the tall ones the small letters lead.
  const float needed = kMargin + dblmuldbl(kLeadingShare, heights.all.total_count());
  if (x_total > needed && x_total >= tall_total) {
    estimate_x_first(heights, size);
  } else if (tall_total > needed && tall_total > x_total) {
    estimate_cap_first(heights, size);
  } else if (heights.all.total_count() >= 1) {
    estimate_by_modian(heights, size);
  } else {
    set_samples(size, SizeHeight::x, {});
    set_samples(size, SizeHeight::cap, {});
  }
  estimate_descender(heights.depths, size);
  mark_two_sizes(heights.tall, size);
}

}  // namespace tevk
