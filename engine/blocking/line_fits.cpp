// Straight lines through the members of a text line, and what is measured against them.
#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/blocking/line_ops.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// Heights of the members that are fitted, in median heights.
constexpr double kLeastHeight = 0.75;
constexpr double kLargestHeight = 3.5;

/// What stands for a member in the fits: itself, or its info once the line has any.
struct Sample {
  // Refers to the box of the member or info, so a sample must not outlive it.
  const I2BOX& box;
  int top;
  int bottom;

  int x() const { return box.centre().x; }
  // The height of the band, which for a member can differ from that of its box; the tests for
  // fitting use the box.
  int height() const { return bottom - top; }
};

// Infos replace the members entirely once there are any. A negative `sub_line` takes all infos,
// and for plain members `sub_line` has no effect.
template <class Use>
void for_each_sample(const BK_LINE& line, int sub_line, Use use) {
  if (line.infos.empty()) {
    for (const CHAR_GROUP* member : line.members) use(Sample{member->box, member->band_top, member->band_bottom});
  }
  for (const COMPONENT_INFO* info : line.infos) {
    if (sub_line < 0 || info->baseline_index == sub_line) use(Sample{info->box, info->box.top, info->box.bottom});
  }
}

/// The samples that qualify, or all when none does.
template <class Qualifies, class Use>
void for_best_samples(const BK_LINE& line, int sub_line, Qualifies qualifies, Use use) {
  bool any = false;
  for_each_sample(line, sub_line, [&](const Sample& sample) {
    if (!qualifies(sample)) return;
    use(sample);
    any = true;
  });
  // Falls back on all samples so that a line of nothing but small or huge members still gets a
  // result. `use` therefore has to cope with samples that failed the test.
  if (!any) for_each_sample(line, sub_line, use);
}

// With an estimate of 20 the limit is 15, unless `min_height` is higher: 10 gives 15, but 18 gives
// 18.
int least_fitted_height(const BK_LINE& line, int min_height) {
  const double least = kLeastHeight * line.height_estimate;
  return least > min_height ? trunc_plus_half(least) : min_height;
}

struct Fits {
  LINLSQ baseline;
  LINLSQ top;
};

/// Wide members count for as many letters as they may hold.
Fits fit_samples(BK_LINE& line, int min_height, int sub_line) {
  // Has to come first, as both height limits below are taken from the estimate it sets.
  line_height_estimate(line, min_height, sub_line);
  const bool has_infos = !line.infos.empty();
  const int least = least_fitted_height(line, min_height);
  const int largest = has_infos ? INT_MAX : static_cast<int>(kLargestHeight * line.height_estimate);
  if (!has_infos) line_measure_width(line);

  const auto qualifies = [&](const Sample& sample) {
    return least <= sample.box.height() && sample.box.height() <= largest;
  };
  Fits fits;
  for_best_samples(line, sub_line, qualifies, [&](const Sample& sample) {
    // A box 60 wide and 20 high counts as 3 letters. The 1 keeps a box without height from
    // dividing by zero, and samples used only as a fallback weigh 1 however wide they are.
    const int letters = sample.box.width() / std::max({sample.box.height(), least, 1});
    const int weight = has_infos || !qualifies(sample) ? 1 : std::max(letters, 1);
    fits.baseline.add(sample.x(), sample.bottom, weight);
    fits.top.add(sample.x(), sample.top, weight);
  });
  return fits;
}

// Reads the line's slope, which must be settled before. The error is measured against the
// baseline, so that is set first.
void take_intercepts(BK_LINE& line, const Fits& fits) {
  line.baseline = fits.baseline.c(line.slope);
  line.top_line = fits.top.c(line.slope);
  line.rms = fits.baseline.rms(line.slope, line.baseline);
}

double y_at(const BK_LINE& line, double x, double intercept) { return line.slope * x + intercept; }

}  // namespace

// Finds the slope from the members themselves and doesn't keep the sums, unlike refit_line. When
// nothing was fitted, slope, intercepts and the share off the fit stay as they were.
void line_fit(BK_LINE& line, int min_height, int sub_line) {
  const Fits fits = fit_samples(line, min_height, sub_line);
  line.member_count = fits.baseline.count();
  if (line.member_count == 0) return;
  line.slope = fits.baseline.m();
  take_intercepts(line, fits);
  line_off_fit_share(line, min_height, sub_line);
}

// Keeps the line's present slope and fits only the intercepts to it. The sums are stored, so that
// restore_fit and line_set_slope can work out intercepts later without going through the members
// again.
void refit_line(BK_LINE& line, int min_height, int sub_line) {
  const Fits fits = fit_samples(line, min_height, sub_line);
  line.baseline_fit = fits.baseline;
  line.top_fit = fits.top;
  line.member_count = fits.baseline.count();
  if (line.member_count == 0) return;
  take_intercepts(line, fits);
  line_off_fit_share(line, min_height, sub_line);
  // Reached only with samples, so an earlier saved fit outlasts a refit that found none;
  // line_set_slope then falls back on it.
  line.saved_fit = line.baseline_fit;
}

// Brings back the intercepts from the stored sums, for whatever slope the line has now.
void restore_fit(BK_LINE& line) {
  if (line.member_count > 0) take_intercepts(line, {line.baseline_fit, line.top_fit});
}

// Besides the intercepts this sets the band's top and bottom to them, so afterwards both tell
// heights at x = 0, not the extent of the members.
void line_set_slope(BK_LINE& line, double slope) {
  const LINLSQ& fit = line.baseline_fit.count() > 0 ? line.baseline_fit : line.saved_fit;
  line.slope = slope;
  line.bottom = line.baseline = fit.c(slope);
  line.rms = fit.rms(slope, line.baseline);
  line.top = line.top_line = line.top_fit.c(slope);
}

// Boxes are tested against the minimum, but the heights of the bands are what the median is taken
// from. A line without samples gets its mean height.
void line_height_estimate(BK_LINE& line, int min_height, int sub_line) {
  HISTOGRAM heights(0, static_cast<int>(3 * line.mean_height + 1));
  for_best_samples(
      line, sub_line, [&](const Sample& sample) { return sample.box.height() >= min_height; },
      [&](const Sample& sample) { heights.add(sample.height()); });
  line.height_estimate = heights.total_count() > 0 ? heights.median() : line.mean_height;
}

// Needs the slope and baseline of the finished fit. If 3 of 12 samples end more than a pixel from
// the baseline the share is 0.25; with no samples it is 1, the worst value.
void line_off_fit_share(BK_LINE& line, int min_height, int sub_line) {
  constexpr double kOffFit = 1.0;  // pixels

  const int least = least_fitted_height(line, min_height);
  int measured = 0;
  int off = 0;
  for_best_samples(
      line, sub_line, [&](const Sample& sample) { return sample.box.height() >= least; },
      [&](const Sample& sample) {
        ++measured;
        if (std::abs(y_at(line, sample.x(), line.baseline) - sample.bottom) > kOffFit) ++off;
      });
  line.off_fit_share = measured > 0 ? static_cast<double>(off) / measured : 1.0;
}

void line_deskewed_extent(BK_LINE& line, int ref_x, double max_height) {
  line.top = I2BOX().top;
  line.bottom = I2BOX().bottom;
  for (const CHAR_GROUP* member : line.members) {
    // Takes out the slope relative to `ref_x`: with a slope of 0.02, a member 500 pixels to the
    // right is moved up by 10.
    const double drift = (member->box.left - ref_x) * line.slope;
    line_widen_band(line, member->band_top - drift, member->band_bottom - drift, max_height);
  }
}

// Grows the band up to `max_height` but never shrinks it. A band from 100 to 120 with a limit of
// 30 that is offered a top of 80 stops at 90. The bottom is then measured against this new top, so
// an offered 130 leaves it at 120.
void line_widen_band(BK_LINE& line, double top, double bottom, double max_height) {
  if (top < line.top) line.top = line.bottom - top >= max_height ? std::min(line.top, line.bottom - max_height) : top;
  if (bottom > line.bottom) {
    line.bottom = bottom - line.top >= max_height ? std::max(line.bottom, line.top + max_height) : bottom;
  }
}

// Compares both lines at a single x, since their slopes may differ. Baselines at 120 and 150 with
// tops at 100 and 110 overlap by 10; a negative answer is the gap between them.
double line_band_overlap(const BK_LINE& a, const BK_LINE& b) {
  const int x = line_overlap_mid_x(a, b);
  return std::min(y_at(a, x, a.baseline), y_at(b, x, b.baseline)) -
         std::max(y_at(a, x, a.top_line), y_at(b, x, b.top_line));
}

// Negative when `y` falls inside a member's box, and INT_MAX when no member touches the span. The
// loop stops at the first member beyond `x1`, so members have to be in order from left to right.
int line_vertical_distance(const BK_LINE& line, int x0, int x1, int y) {
  int least = INT_MAX;
  for (const CHAR_GROUP* member : line.members) {
    const I2BOX& box = member->box;
    if (box.left > x1) break;
    if (box.right >= x0) least = std::min(least, box.bottom < y ? y - box.bottom : box.top - y);
  }
  return least;
}

// A line with a single member is sparse however wide that member is.
bool line_is_sparse(const BK_LINE& line) {
  constexpr double kLeastShare = 0.5;  // of the width
  return line.members.size() < 2 || line.width_sum < dblmuldbl(kLeastShare, line.right - line.left);
}

// For a span from 100 to 140, a word ending at 90 is 10 away and one starting at 145 is 5 away, so
// the second is taken. Words that reach into the span can give negative distances. The search ends
// at the first word beyond the span, which relies on their order; null means that no size has
// members.
TEXT_SIZE* line_nearest_word_size(const BK_LINE& line, int x0, int x1) {
  TEXT_SIZE* nearest = nullptr;
  int least = INT_MAX;
  for (TEXT_SIZE* size : line.word_sizes) {
    if (!size->first_member) continue;
    const int left = size->first_member->box.left;
    const int distance = left < x1 ? x0 - size->last_member->box.right : left - x1;
    if (distance < least) {
      least = distance;
      nearest = size;
    }
    if (left > x1) break;
  }
  return nearest;
}

}  // namespace tevk
