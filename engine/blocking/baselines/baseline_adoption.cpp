#include "engine/blocking/baselines/baseline_adoption.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/blocking/baselines/straight_baseline.h"
#include "engine/blocking/sizes/x_heights.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kCommonShare = 0.75;  // of a line's height or width, that another line shares with it
constexpr double kMostSpacings = 3.5;  // to a line of another region
constexpr double kPageWidth = 32767;

LineRows moved_to(const LineRows& rows, int base) {
  const int by = base - rows.base;
  const auto moved = [by](int row) { return clamp_coordinate(row + by); };
  return {moved(rows.base), moved(rows.second), moved(rows.mean), moved(rows.top)};
}

/// 1 when most choices fit the rows, -1 when most don't. The first two count more.
int vote_of(const CHAR_RESULT& result, const LineRows& rows) {
  constexpr std::size_t kUnclear = 3;  // choices
  if (result.choices.size() > kUnclear && rows.top <= result.box.top && result.box.bottom <= rows.second) return 0;
  int sum = 0;
  for (const CHOICE* choice : result.choices) {
    if (choice->flags.has_any(Flags(ChoiceFlag::duplicate) | ChoiceFlag::rejected)) continue;
    const int weight = choice->R == 0 ? 2 : 1;
    sum += choice_misfits_line(*choice, result, true, rows) ? -weight : weight;
  }
  return std::clamp(sum, -1, 1);
}

/// How many more letters fit a baseline than don't.
int vote_on(const BASELINE_CURVE& curve, const BK_LINE& line) {
  int vote = 0;
  for (const COMPONENT_INFO* info : line.infos) {
    const CHAR_RESULT* result = result_list_find_single(info->group->starting_results);
    if (!result || info->group->rows.base == kUnsetRow) continue;
    const int base = trunc_plus_half(baseline_curve_value(curve, result->box.centre().x));
    vote += vote_of(*result, moved_to(info->group->rows, base));
  }
  return vote;
}

/// Where a line lies when it is moved along the region's slope to the left edge of the page. Short lines have steep
/// slopes of their own, by which their intercepts would be far off.
struct Level {
  double top;
  double base;
};
Level level_of(const BK_LINE& line, double skew) {
  const double shift = (line.slope - skew) * (line.left + line.right) / 2;
  return {line.top_line + shift, line.baseline + shift};
}

bool share_row(const BK_LINE& line, const BK_LINE& other, double skew) {
  const Level a = level_of(line, skew);
  const Level b = level_of(other, skew);
  return std::min(a.base, b.base) - std::max(a.top, b.top) > kCommonShare * line.mean_height;
}

/// A line whose baseline can be taken over. Its columns rule it out for most others, before it is looked at itself.
struct DonorLine {
  const TEXT_LINE* line;
  const POLY_REGN* region;
  int left;
  int right;
};

/// What a search for donors compares: the nearest one wins. Distances from `limit` on don't matter.
using Distance = double (*)(const BK_LINE& line, const DonorLine& donor, double skew, double limit);
constexpr double kNoDonor = std::numeric_limits<double>::infinity();

double distance_in_row(const BK_LINE& line, const DonorLine& donor, double skew, double limit) {
  if (donor.region->text_lines.size() < 2) return kNoDonor;
  const int gap = donor.left - line.right;
  const int distance = gap < 0 ? line.left - donor.right : gap;
  return distance < limit && share_row(line, *bk_line_of(*donor.line), skew) ? distance : kNoDonor;
}

double distance_in_column(const BK_LINE& line, const DonorLine& donor, double skew, double) {
  const int common = std::min(line.right, donor.right) - std::max(line.left, donor.left);
  if (common <= kCommonShare * (line.right - line.left)) return kNoDonor;
  return std::abs(level_of(*bk_line_of(*donor.line), skew).base - level_of(line, skew).base);
}

struct Donor {
  double distance;  // only nearer lines are looked at
  const TEXT_LINE* line = nullptr;
  const POLY_REGN* region = nullptr;
};

/// All lines whose baselines can be taken over, by region. Adopting one doesn't make another donor.
class DonorLines {
 public:
  explicit DonorLines(const ISLIST<POLY_REGN>& regions) {
    for (const POLY_REGN* region : regions) {
      const std::size_t first = all_.size();
      for (const TEXT_LINE* line : region->text_lines) {
        if (line->baseline.fit_error >= kGoodFit || line->flags.has(TextLineFlag::poor_baseline)) continue;
        all_.push_back({line, region, bk_line_of(*line)->left, bk_line_of(*line)->right});
      }
      places_[region] = {first, all_.size() - first};
    }
  }
  std::span<const DonorLine> of(const POLY_REGN& region) const {
    const auto [first, count] = places_.at(&region);
    return std::span(all_).subspan(first, count);
  }
  /// Those that share columns with the line, or stand nearer to its sides than `reach`.
  std::vector<DonorLine> near(const BK_LINE& line, int reach) const {
    const int left = line.left - reach, right = line.right + reach;
    std::vector<DonorLine> found;
    for (const DonorLine& donor : all_) {
      if (donor.left < right && donor.right > left) found.push_back(donor);
    }
    return found;
  }

 private:
  struct Place {
    std::size_t first;
    std::size_t count;
  };
  std::vector<DonorLine> all_;
  std::unordered_map<const POLY_REGN*, Place> places_;
};

class BaselineAdoption {
 public:
  BaselineAdoption(TEXT_LINE& line, const POLY_REGN& region, const DonorLines& donors)
      : donors_(donors),
        line_(line),
        bk_line_(*bk_line_of(line)),
        region_(region),
        skew_(blocking_of(region).skew),
        vote_(vote_on(line.baseline, bk_line_)) {}

  void run() {
    Donor beside{.distance = kPageWidth};
    search(donors_.of(region_), distance_in_row, beside);
    consider(beside, 0);
    Donor in_column{.distance = kNoDonor};
    search(donors_.of(region_), distance_in_column, in_column);
    consider(in_column, 1);

    const int reach = static_cast<int>(kMostSpacings * blocking_of(region_).line_spacing);
    const std::vector<DonorLine> near = donors_.near(bk_line_, reach);
    Donor beside_region{.distance = static_cast<double>(reach)};
    search(near, distance_in_row, beside_region);
    consider(beside_region, 1);
    Donor anywhere{.distance = static_cast<double>(reach)};
    search(near, distance_in_column, anywhere);
    consider(anywhere, 1);
    if (best_.line) adopt();
  }

 private:
  void search(std::span<const DonorLine> lines, Distance distance_to, Donor& nearest) const {
    for (const DonorLine& donor : lines) {
      const double distance = distance_to(bk_line_, donor, skew_, nearest.distance);
      if (distance < nearest.distance) nearest = {distance, donor.line, donor.region};
    }
  }

  /// Takes the donor when more letters fit its baseline, or as many where there was no donor yet and these are enough.
  void consider(const Donor& donor, int enough) {
    if (!donor.line) return;
    const int vote = vote_on(curve_from(donor), bk_line_);
    if (vote < vote_ || (vote == vote_ && (vote < enough || best_.line))) return;
    best_ = donor;
    vote_ = vote;
  }

  BASELINE_CURVE curve_from(const Donor& donor) const {
    BASELINE_CURVE curve;
    baseline_curve_set_line(curve, bk_line_.right, bk_line_.right * bk_line_.slope, intercept_from(donor));
    return curve;
  }

  double intercept_from(const Donor& donor) const {
    const BK_LINE& other = *bk_line_of(*donor.line);
    const auto intercept_at = [&](int x) { return baseline_curve_value(donor.line->baseline, x) - x * bk_line_.slope; };
    if (share_row(bk_line_, other, skew_)) return intercept_at(other.left > bk_line_.right ? other.left : other.right);

    // Above or below: whole line spacings away, as near to the line's own baseline as that allows.
    const POLY_REGN& spaced = region_.text_lines.size() < 2 ? *donor.region : region_;
    const double spacing = blocking_of(spaced).line_spacing;
    const double own = bk_line_.baseline;
    if (spacing <= 0) return own;
    const double theirs = intercept_at((bk_line_.left + bk_line_.right) / 2);
    const double between = trunc_plus_half(std::abs(theirs - own) / spacing) * spacing;
    return theirs > own ? theirs - between : theirs + between;
  }

  void adopt() {
    line_.baseline = curve_from(best_);
    line_.baseline.fit_error = measure_offsets(bk_line_.infos, line_.baseline);
    apply_line_metrics(line_);
  }

  const DonorLines& donors_;
  TEXT_LINE& line_;
  const BK_LINE& bk_line_;
  const POLY_REGN& region_;
  const double skew_;
  Donor best_{.distance = kNoDonor};
  int vote_;  // on the best baseline so far
};

}  // namespace

void adopt_baselines(const ISLIST<POLY_REGN>& regions) {
  const DonorLines donors(regions);
  for (const POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) {
      end_if_cancelled();
      if (line->flags.has(TextLineFlag::poor_baseline)) BaselineAdoption(*line, *region, donors).run();
    }
  }
}

}  // namespace tevk
