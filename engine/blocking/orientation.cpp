// How the page lies: lines are built of the groups as they are and turned by a quarter, and both layouts compared.
#include "engine/blocking/orientation.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/letter_share.h"
#include "engine/blocking/member_letter.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/codes/char_classes.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "engine/slots/slot_run.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

constexpr int kManyMembers = 12;
constexpr double kUnknown = -1;

/// The groups of regions, set aside while turned copies of them take their places.
class TurnedGroups {
 public:
  TurnedGroups(const ISLIST<POLY_REGN>& regions, int page_height) {
    for (POLY_REGN* region : regions) {
      Kept& kept = kept_.emplace_back(region, region->box);
      kept.groups.splice_back(region->groups);
      kept.loose_groups.splice_back(region->loose_groups);
      const auto turn = [page_height](const I2BOX& box) {
        return I2BOX(page_height - box.bottom, box.left, page_height - box.top, box.right);
      };
      region->box = turn(region->box);
      for (const CHAR_GROUP* group : kept.groups) {
        CHAR_GROUP* copy = group_init();
        copy->box = turn(group->box);
        copy->band_top = copy->box.top;
        copy->band_bottom = copy->box.bottom;
        copy->shape_class = group->shape_class;
        copy->flags.set(GroupFlag::hole, group->flags.has(GroupFlag::hole));
        region->groups.append_at_end(copy);
      }
    }
  }
  /// Drops the copies with their lines.
  ~TurnedGroups() {
    for (Kept& kept : kept_) {
      POLY_REGN& region = *kept.region;
      BK_REGN& figures = blocking_of(region);
      drop_all_lines(region);
      for (DLIST<CHAR_GROUP>* groups :
           {&region.groups, &region.loose_groups, &figures.small_groups, &figures.big_groups}) {
        group_list_clear(*groups);
      }
      free_text_size_list(figures.sizes);
      region.box = kept.box;
      region.groups.splice_back(kept.groups);
      region.loose_groups.splice_back(kept.loose_groups);
    }
  }
  TurnedGroups(const TurnedGroups&) = delete;
  TurnedGroups& operator=(const TurnedGroups&) = delete;

 private:
  struct Kept {
    Kept(POLY_REGN* whose, const I2BOX& where) : region(whose), box(where) {}
    POLY_REGN* region;
    I2BOX box;
    DLIST<CHAR_GROUP> groups;
    DLIST<CHAR_GROUP> loose_groups;
  };
  std::vector<Kept> kept_;
};

/// How much ink stands on each row of a region once the slope of its lines is taken out.
class RowProfile {
 public:
  explicit RowProfile(const POLY_REGN& region) {
    int low = SHRT_MAX, high = 0;
    for (const TEXT_LINE* text_line : region.text_lines) {
      const BK_LINE& line = *bk_line_of(*text_line);
      low = std::min(low, static_cast<int>(std::floor(line.top_line)));
      high = std::max(high, static_cast<int>(std::ceil(line.baseline)));
    }
    low_ = low;
    ink_.resize(std::max(high - low + 1, 0));
    for (const TEXT_LINE* text_line : region.text_lines) {
      const BK_LINE& line = *bk_line_of(*text_line);
      for (const CHAR_GROUP* member : line.members) add(member->box, line.slope);
    }
  }

  int highest(double from, double to) const {
    int most = 0;
    for (int y = static_cast<int>(from); y < static_cast<int>(to); ++y) most = std::max(most, at(y));
    return most;
  }
  int count_below(double from, double to, double limit) const {
    int count = 0;
    for (int y = static_cast<int>(from); y < static_cast<int>(to); ++y) count += at(y) < limit;
    return count;
  }

 private:
  void add(const I2BOX& box, double slope) {
    const double shift = box.centre().x * slope;
    for (int y = box.top; y < box.bottom; ++y) {
      const int row = static_cast<int>(y - shift) - low_;
      if (row >= 0 && row < static_cast<int>(ink_.size()) - 1) ink_[row] += box.width();
    }
  }
  int at(int y) const { return y >= low_ && y - low_ < static_cast<int>(ink_.size()) ? ink_[y - low_] : 0; }

  int low_ = 0;
  std::vector<int> ink_;
};

/// The line that stands nearest after a given one in the list over or under it, or else before it.
const TEXT_LINE* partner_of(const TEXT_LINE& line, const DLIST<TEXT_LINE>& lines) {
  const BK_LINE& own = *bk_line_of(line);
  const auto shares_columns = [&own](const TEXT_LINE& other) {
    const BK_LINE& its = *bk_line_of(other);
    return its.left < own.right && its.right > own.left;
  };
  for (const TEXT_LINE* other = lines.next_of(&line); other; other = lines.next_of(other)) {
    if (shares_columns(*other)) return other;
  }
  for (const TEXT_LINE* other = lines.previous_of(&line); other; other = lines.previous_of(other)) {
    if (shares_columns(*other)) return other;
  }
  return nullptr;
}

int count_members(const POLY_REGN& region) {
  int count = 0;
  for (const TEXT_LINE* line : region.text_lines) count += static_cast<int>(bk_line_of(*line)->members.size());
  return count;
}

/// The usual number of white rows between neighbouring lines; negative when there are too few lines to tell.
double measure_gaps(const POLY_REGN& region) {
  constexpr double kWhite = 0.2;  // of the ink in the lines
  constexpr int kFewestGaps = 5;
  const RowProfile profile(region);
  HISTOGRAM gaps(0, static_cast<int>(std::ceil(blocking_of(region).line_spacing)));
  for (const TEXT_LINE* line : region.text_lines) {
    const TEXT_LINE* partner = partner_of(*line, region.text_lines);
    if (!partner) continue;
    const bool goes_first = bk_line_of(*line)->baseline <= bk_line_of(*partner)->baseline;
    const BK_LINE& upper = *bk_line_of(goes_first ? *line : *partner);
    const BK_LINE& lower = *bk_line_of(goes_first ? *partner : *line);
    const int peak =
        std::min(profile.highest(upper.top_line, lower.top_line), profile.highest(upper.baseline, lower.baseline));
    gaps.add(profile.count_below((upper.top_line + upper.baseline) / 2, (lower.top_line + lower.baseline) / 2,
                                 dblmuldbl(kWhite, peak)));
  }
  const bool is_known =
      gaps.total_count() >= kFewestGaps || (count_members(region) > kManyMembers && gaps.total_count() > 0);
  return is_known ? gaps.median() : kUnknown;
}

/// Mean width to mean height of what may be letters.
double measure_aspect(const POLY_REGN& region) {
  constexpr double kMostCompact = 7;
  constexpr int kMostElongated = 8;
  int64_t widths = 0, heights = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
      const int width = member->box.width(), height = member->box.height();
      if (member->flags.has(GroupFlag::row_repeat) || member->flags.has(GroupFlag::column_repeat)) continue;
      if (kMostElongated * width <= height || kMostElongated * height <= width) continue;
      if (!member->outlines.empty() && group_compactness(*member) >= kMostCompact) continue;
      widths += width;
      heights += height;
    }
  }
  return heights > 0 ? static_cast<float>(widths) / static_cast<float>(heights) : 1;
}

/// The lines of a region in one of the layouts.
struct LayoutMeasures {
  double gap = kUnknown;  // white rows between neighbouring lines
  double line_spacing = 0;
  double spread = 0;  // of the line spacing
  double aspect = 0;
};
struct TriedLayout {
  double slope = 0;
  std::vector<LayoutMeasures> regions;
};

TriedLayout try_layout(const BlockingPage& page) {
  TriedLayout layout;
  layout.slope = assign_lines(page.text_regions, page.image.x_resolution());
  for (const POLY_REGN* region : page.text_regions) {
    BK_REGN& figures = blocking_of(*region);
    figures.member_count = count_members(*region);
    layout.regions.push_back(
        {measure_gaps(*region), figures.line_spacing, figures.spacing_spread, measure_aspect(*region)});
  }
  return layout;
}

/// What the white between the lines tells: above 0 for the upright layout. Where only one layout lets it be measured,
/// the other one gets the vote.
double gap_vote(const LayoutMeasures& upright, const LayoutMeasures& turned) {
  constexpr double kClear = 0.24;  // of the line spacing
  if (upright.gap < 0 || turned.gap < 0) return upright.gap >= 0 ? -1 : turned.gap >= 0 ? 1 : 0;
  const bool is_upright = upright.gap >= turned.gap;
  const LayoutMeasures& more = is_upright ? upright : turned;
  const LayoutMeasures& less = is_upright ? turned : upright;
  double vote = more.gap >= kClear * more.line_spacing && kClear * less.line_spacing > less.gap ? 3 : 1;
  if (less.gap > 1) vote = std::max(vote, more.gap / less.gap - 1);
  return is_upright ? vote : -vote;
}

int region_vote(const LayoutMeasures& upright, const LayoutMeasures& turned, const BK_REGN& figures) {
  constexpr double kOtherAspect = 1.25, kWideSpread = 6, kWiderSpread = 4;
  if (!figures.votes) return 0;
  int vote = upright.aspect > kOtherAspect * turned.aspect ? -1 : turned.aspect > kOtherAspect * upright.aspect;
  if ((upright.gap < 0) != (turned.gap < 0)) vote *= 2;
  if (upright.spread > kWideSpread && upright.spread > kWiderSpread * turned.spread) {
    vote -= 2;
  } else if (turned.spread > kWideSpread && turned.spread > kWiderSpread * upright.spread) {
    vote += 2;
  }
  vote = static_cast<int>(vote + gap_vote(upright, turned));

  int weight = static_cast<int>(20 * figures.regular_share);
  const bool is_measured =
      upright.gap >= 0 && turned.gap >= 0 && upright.spread <= kWideSpread && turned.spread <= kWideSpread;
  if (weight == 0 && is_measured && (vote >= 4 || vote < -3) && figures.member_count > 4 * kManyMembers) weight = 5;
  return vote * weight;
}

/// Calls `visit` with the infos of members that are letters of a shape of their own.
template <class Visit>
void for_clear_letters(const ISLIST<POLY_REGN>& regions, Visit visit) {
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* text_line : region->text_lines) {
      BK_LINE& line = *bk_line_of(*text_line);
      for (const COMPONENT_INFO* info : line.infos) {
        const char16_t code = info->group && !is_space(*info->group) ? first_code(*info->group) : kEmptyCode;
        if (code != kEmptyCode && code != kRejectCode && !is_ambiguous_sign(code)) visit(line, *info);
      }
    }
  }
}

/// Of the tops and bottoms of letters, those that lie off the row that the letter reaches to.
double metric_misfit_share(const ISLIST<POLY_REGN>& regions) {
  constexpr int kTolerance = 3;  // pixels
  int misfits = 0, all = 0;
  const auto compare = [&](int side, int row) {
    ++all;
    misfits += std::abs(side - row) > kTolerance;
  };
  for_clear_letters(regions, [&](const BK_LINE&, const COMPONENT_INFO& info) {
    const I2BOX& box = info.group->box;
    const LineRows& rows = info.group->rows;
    if (info.height_class == HeightClass::tall) compare(box.top, rows.top);
    if (info.height_class == HeightClass::x_height) compare(box.top, rows.mean);
    if (info.bottom_class == BottomClass::on_baseline) compare(box.bottom, rows.base);
    if (info.bottom_class == BottomClass::descending) compare(box.bottom, rows.second);
  });
  return all > 0 ? static_cast<double>(misfits) / all : 0;
}

/// How much surer the letters' own readings are than those of a classifier, in standard errors of the mean. What it
/// can't read speaks for the former.
double confidence_shift(CLASSIFIER_SLOT& slot, const ISLIST<POLY_REGN>& regions) {
  constexpr double kFarthest = 124;  // distance of a reading that can be believed
  constexpr int kFewestLetters = 20;
  STAT_1D shifts;
  for_clear_letters(regions, [&](BK_LINE& line, const COMPONENT_INFO& info) {
    SLIST<CHOICE> choices;
    classify_with_slot(slot,
                       {.result = info.group->starting_results.front(), .groups = &line.members, .choices = &choices});
    const CHOICE* other = choices.front();
    const bool is_read = other && choice_code_at(*other, 0) != kRejectCode;
    const double own_sureness = 1 - first_choice(*info.group)->D / kFarthest;
    shifts.add(own_sureness - (is_read ? 1 - other->D / kFarthest : 0));
    choice_list_clear(choices);
  });
  if (shifts.count() < kFewestLetters || shifts.sd() <= 0.001) return 0;
  return shifts.mean() * std::sqrt(shifts.count()) / shifts.sd();
}

}  // namespace

bool confirm_orientation(CLASSIFIER_SLOT& slot, const ISLIST<POLY_REGN>& regions) {
  constexpr double kClearShift = 2, kMostMisfits = 0.1;
  const double shift = confidence_shift(slot, regions);
  return shift <= -kClearShift || (shift < kClearShift && metric_misfit_share(regions) > kMostMisfits);
}

bool auto_orient(BlockingPage& page) {
  screen_narrow_components(page.text_regions, false);
  TriedLayout turned;
  {
    const TurnedGroups turned_groups(page.text_regions, page.image.y_size());
    turned = try_layout(page);
  }
  const TriedLayout upright = try_layout(page);

  int64_t large = 0, all = 0;  // votes: of the regions with many members, and of all by their members
  std::size_t i = 0;
  for (POLY_REGN* region : page.text_regions) {
    const BK_REGN& figures = blocking_of(*region);
    region->orientation_vote = region_vote(upright.regions[i], turned.regions[i], figures);
    if (figures.member_count > kManyMembers) large += region->orientation_vote;
    all += int64_t{region->orientation_vote} * figures.member_count;
    ++i;
  }
  const bool is_landscape = large < 0 || (large == 0 && all < 0);
  page.skew = static_cast<float>(is_landscape ? turned.slope : upright.slope);
  return is_landscape;
}

}  // namespace tevk
