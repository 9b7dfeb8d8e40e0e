// From the groups of regions to text lines: a first guess, the slope of the text, and two passes that know it.
#include <algorithm>
#include <climits>
#include <utility>
#include <vector>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/blocking/text_lines/band_assignment.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/blocking/text_lines/separators.h"
#include "engine/model/regions/region.h"
#include "engine/run/stage.h"
#include "host/base/log.h"

namespace tevk {
namespace {

INT_THRESHOLD measures_first_slope{1};  // even where the slope is known
INT_THRESHOLD removes_interlopers{1};
INT_THRESHOLD assigns_twice{1};  // when the last pass made new lines
INT_THRESHOLD orders_by_rows{1};

constexpr int kReach = 4;               // along a line, in heights of its text
constexpr double kLeastSpacing = 1.75;  // of lines that aren't known yet, in the same

LineReach usual_reach(const BK_REGN& region) {
  return {kReach * region.size_hint, std::min(region.line_spacing, kUsualLineSpacing * region.size_hint)};
}
void join_lines(POLY_REGN& region, const LineReach& reach) { join_and_refit_lines(region, reach.along, reach.height); }

/// As `sort(compare_groups)` does, but over keys that lie side by side: a page is sorted several times.
void sort_groups(DLIST<CHAR_GROUP>& groups) {
  std::vector<std::pair<uint64_t, CHAR_GROUP*>> order;
  order.reserve(groups.size());
  while (CHAR_GROUP* group = groups.pop_front()) {
    uint64_t key = 0;
    for (const int side : {group->box.left, group->box.right, group->box.bottom, group->box.top}) {
      key = key << 16 | static_cast<uint64_t>(side - SHRT_MIN);
    }
    order.emplace_back(key, group);
  }
  std::ranges::stable_sort(order, {}, &std::pair<uint64_t, CHAR_GROUP*>::first);
  for (const auto& [key, group] : order) groups.append_at_end(group);
}

/// Puts the groups that are in no line into the lines that there are, or into new ones. Answers how many are new.
int assign_groups(POLY_REGN& region, Assign mode, const LineReach& reach) {
  BK_REGN& bk_regn = blocking_of(region);
  int new_lines = 0;
  for (DLIST<CHAR_GROUP>* groups : {&region.groups, &bk_regn.big_groups, &bk_regn.small_groups}) {
    sort_groups(*groups);
    new_lines += build_lines_from_groups(*groups, {region, mode, reach}, bk_regn.skew).new_lines;
  }
  return new_lines;
}

/// Takes the members out of the lines, which keep their places.
void release_members(POLY_REGN& region) {
  for (TEXT_LINE* line : region.text_lines) {
    region.groups.splice_back(bk_line_of(*line)->members);
    bk_line_of(*line)->member_count = 0;
  }
}

void refit(BK_LINE& line, const BK_REGN& region) {
  constexpr int kLargestMove = 2;  // heights of the text
  const double before = line.baseline;
  if (line.slope == kUnsetFit || before == kUnsetFit) line.slope = region.skew;
  refit_line(line, region.min_height);
  if (before - line.baseline > kLargestMove * region.size_hint) {
    log_text(LogModule::core, 1, "ccblock", __LINE__, "A line at y %.0f moved up to %.0f.", before, line.baseline);
  }
}

void order_lines(POLY_REGN& region) {
  if (orders_by_rows) {
    sort_and_merge_lines(region);
  } else {
    region.text_lines.sort(compare_lines_vertical);
  }
}

/// Fits the lines anew, and drops those without members.
void refit_lines(POLY_REGN& region) {
  for (TEXT_LINE* text_line = region.text_lines.front(); text_line;) {
    TEXT_LINE* next = region.text_lines.next_of(text_line);
    BK_LINE& line = *bk_line_of(*text_line);
    if (line.members.empty()) {
      dissolve_line(*text_line, region);
    } else {
      refit(line, blocking_of(region));
    }
    text_line = next;
  }
}

void refit_and_sort(POLY_REGN& region) {
  refit_lines(region);
  order_lines(region);
}

/// The first lines, from groups that leave no doubt. Answers their slope.
double find_first_lines(POLY_REGN& region, std::optional<double> known_slope) {
  BK_REGN& bk_regn = blocking_of(region);
  const LineReach reach{kReach * bk_regn.size_hint, kLeastSpacing * bk_regn.size_hint};
  sort_groups(region.groups);
  const BuiltLines built = build_lines_from_groups(region.groups, {region, Assign::clear_cases, reach}, known_slope);
  const double slope = bk_regn.skew = known_slope.value_or(built.slope);
  for (TEXT_LINE* text_line : region.text_lines) {
    BK_LINE& line = *bk_line_of(*text_line);
    line.slope = slope;
    refit_line(line, bk_regn.min_height);
  }
  order_lines(region);
  for (TEXT_LINE* line : region.text_lines) line_fit(*bk_line_of(*line), bk_regn.min_height);
  return slope;
}

/// Answers the mean slope of all regions by their groups.
double find_first_lines(const ISLIST<POLY_REGN>& regions, std::optional<double> known_slope) {
  double sum = 0;
  double count = 0;
  for (POLY_REGN* region : regions) {
    const double groups = static_cast<double>(region->groups.size());
    sum += groups * find_first_lines(*region, known_slope);
    count += groups;
  }
  return count > 0 ? sum / count : 0;
}

/// Assigns all groups again, now that the slope and the distance of the lines are known.
void reassign_groups(POLY_REGN& region) {
  BK_REGN& bk_regn = blocking_of(region);
  measure_line_spacing_linear(bk_regn, region);
  const LineReach reach = usual_reach(bk_regn);
  join_lines(region, reach);
  release_members(region);
  assign_groups(region, Assign::to_lines, reach);
  refit_and_sort(region);
  join_lines(region, reach);
}

double mean_rms(const DLIST<TEXT_LINE>& lines) {
  double sum = 0;
  for (const TEXT_LINE* line : lines) sum += bk_line_of(*line)->rms;
  return lines.empty() ? 0 : sum / static_cast<double>(lines.size());
}

/// Gives every group a line that can have one.
void assign_all_groups(POLY_REGN& region) {
  BK_REGN& bk_regn = blocking_of(region);
  const LineReach reach = usual_reach(bk_regn);
  const std::size_t lines = region.text_lines.size();
  const int new_lines = assign_groups(region, Assign::all, reach);
  announce_step(4, "Final assign", "line sort");
  refit_and_sort(region);
  if (assigns_twice && (new_lines > 0 || region.text_lines.size() != lines)) {
    announce_step(4, "line sort", "Expand");
    join_lines(region, reach);
    announce_step(4, "Expand", "reassign");
    release_members(region);
    sort_groups(region.groups);
    build_lines_from_groups(region.groups, {region, Assign::all, reach}, bk_regn.skew);
    refit_lines(region);
    announce_step(4, "reassign", "re-sort");
    order_lines(region);
  }

  announce_step(4, "line sort", "final expand");
  join_lines(region, reach);
  announce_step(4, "final expand", "final fit");
  refit_lines(region);
  bk_regn.mean_line_rms = mean_rms(region.text_lines);
  announce_step(4, "final fit", "final sort");
  sort_and_merge_lines(region);
  measure_line_spacing_linear(bk_regn, region);
  region.loose_groups.splice_back(region.groups);
}

}  // namespace

double assign_lines(const ISLIST<POLY_REGN>& regions, int resolution, std::optional<double> known_slope,
                    SKEW_LINE_SET* page_lines) {
  if (line_assignment_mode > 1) return find_region_skew_lines(regions, resolution);
  if (line_assignment_mode) region_height_census(regions, resolution);

  const SeparatorsInUse separators(page_lines);
  filter_clumps(regions);
  announce_step(3, "Filter Clumps", "Assign1");
  const double first_slope = find_first_lines(regions, measures_first_slope ? std::nullopt : known_slope);
  announce_step(3, "Assign1", "Assign2");
  const double slope = estimate_skews(regions, known_slope, first_slope);
  for (POLY_REGN* region : regions) reassign_groups(*region);
  if (removes_interlopers) {
    announce_step(3, "Assign2", "Interlopers");
    remove_interloper_lines(regions);
    announce_step(3, "Interlopers", "Assign3");
  } else {
    announce_step(3, "Assign2", "Assign3");
  }
  for (POLY_REGN* region : regions) assign_all_groups(*region);
  if (removes_interlopers) {
    announce_step(3, "Assign3", "Interlopers");
    remove_interloper_lines(regions);
    return_underscores(regions);
  }
  return slope;
}

}  // namespace tevk
