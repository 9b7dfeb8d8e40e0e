// Puts the groups of a region into lines one by one, from left to right.
#include <algorithm>
#include <cmath>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD extrapolates_drift{0};  // to every group
INT_THRESHOLD extrapolates_over_gaps{0};
INT_THRESHOLD weighs_drift_by_width{1};
INT_THRESHOLD goes_back{0};  // once more over the groups that no line took

constexpr int kLeastSpan = 300;  // pixels that tell a slope

/// How far the text has sunk or risen on the way from the start of the region: what brings a group back to the height
/// that its line started at.
class Drift {
 public:
  Drift(int start, std::optional<double> slope) : start_(start), x_(start) {
    if (slope) sine_ = *slope / std::sqrt(*slope * *slope + 1);
  }

  void move_to(const CHAR_GROUP& group, int reach) {
    const int x = group.box.left;
    if (sine_) {
      value_ = (start_ - x) * *sine_;
    } else if (x_ > start_ + 2 * reach && x > (extrapolates_drift ? x_ : x_ + 2 * reach)) {
      const int from = extrapolates_drift || extrapolates_over_gaps ? start_ : x_;
      value_ *= static_cast<double>(x - from) / (x_ - start_);
    }
    x_ = x;
  }
  /// Learns from a group that was put into a line.
  void follow(const CHAR_GROUP& group, const BK_LINE& line, const AssignPass& pass) {
    if (sine_) return;
    const double lines = static_cast<double>(pass.region.text_lines.size());
    const double width = std::max(1, group.box.width());
    const double weight = 1 / (weighs_drift_by_width ? pass.reach.height / width + lines : lines + 1);
    value_ = (line.split_bottom - group.band_bottom) * weight + (1 - weight) * value_;
  }

  double value() const { return value_; }
  double slope() const { return x_ - start_ > kLeastSpan ? -value_ / (x_ - start_) : 0; }

 private:
  int start_;
  int x_;
  std::optional<double> sine_;
  double value_ = 0;
};

/// Whether a group beside the line is parted from it by another one that is still to be assigned.
bool group_blocked(const CHAR_GROUP& group, const BK_LINE& line, double drift, const DLIST<CHAR_GROUP>& groups) {
  const I2BOX& box = group.box;
  const auto stands_between = [&](const I2BOX& other) {
    return (box.left < other.left && other.right < line.left) || (other.right < box.right && line.right < other.left);
  };
  const CHAR_GROUP* other = &group;
  if (box.right > line.right) {
    for (const CHAR_GROUP* before = groups.previous_of(other); before && before->box.bottom < box.top;) {
      other = before;
      before = groups.previous_of(before);
    }
  }
  const int end = std::max<int>(box.right, line.left);  // the groups are ordered by their left sides
  for (; other && other->box.top <= box.bottom && other->box.left < end; other = groups.next_of(other)) {
    if (other == &group || !stands_between(other->box)) continue;
    const double common = std::min(other->box.bottom + drift, line.bottom) - std::max(other->box.top + drift, line.top);
    const int lower = std::min(other->box.height(), box.height());
    const double lowest = std::min<double>(lower, line.bottom - line.top);
    if (2 * common > lowest) return true;
  }
  return false;
}

/// The rows that a group takes in its line, with those of its band or without them.
GroupPlace place_of(const CHAR_GROUP& group, double drift, bool with_band) {
  const I2BOX& box = group.box;
  const int top = with_band ? std::min(box.top, group.band_top) : box.top;
  const int bottom = with_band ? std::max(box.bottom, group.band_bottom) : box.bottom;
  return {box, top + drift, bottom + drift};
}
bool band_leaves_box(const CHAR_GROUP& group) {
  return group.band_top < group.box.top || group.band_bottom > group.box.bottom;
}

void add_to_line(TEXT_LINE& text_line, CHAR_GROUP* group, const GroupPlace& place, LineColumn& lines, double height) {
  BK_LINE& line = *bk_line_of(text_line);
  double highest = std::max(height, line.mean_height);
  for (const TEXT_LINE* neighbour : {lines.previous_of(&text_line), lines.next_of(&text_line)}) {
    if (neighbour) highest = std::max(highest, bk_line_of(*neighbour)->bottom - bk_line_of(*neighbour)->top);
  }
  const double bottom = line.bottom;
  line_widen_band(line, place.top, place.bottom, highest);
  if (line.bottom > bottom) lines.line_has_grown(text_line, bottom);
  line_add_component(line, group);
}

TEXT_LINE* make_line(CHAR_GROUP* group, const GroupPlace& place, POLY_REGN& region) {
  auto* text_line = new TEXT_LINE;
  text_line->region = &region;
  auto line = std::make_unique<BK_LINE>(text_line);
  line->top = place.top;
  line->bottom = line->split_bottom = place.bottom;
  line_add_component(*line, group);
  text_line->blocking_record = std::move(line);
  return text_line;
}

/// Whether a group goes to the line that was found for it, as far as its match tells.
bool may_join(const CHAR_GROUP& group, const LineChoice& choice, Assign mode) {
  constexpr double kHeightFactor = 1.5;
  switch (choice.match) {
    case LineMatch::none:
      return false;
    case LineMatch::weak:
      return mode == Assign::all;
    case LineMatch::clear:
      return true;
    case LineMatch::ambiguous:
      break;
  }
  const BK_LINE& line = *bk_line_of(*choice.line);
  return mode == Assign::all ||
         (mode == Assign::to_lines && (line.bottom - line.top) * kHeightFactor > group.box.height());
}

struct Assigned {
  TEXT_LINE* line = nullptr;  // null: the group stays in the list
  bool is_new = false;
};

Assigned assign_group(CHAR_GROUP* group, double drift, DLIST<CHAR_GROUP>& groups, LineColumn& lines,
                      const AssignPass& pass) {
  GroupPlace place = place_of(*group, drift, pass.mode != Assign::to_lines);
  LineChoice choice = classify_group(place, lines, pass.reach);
  if (choice.match == LineMatch::ambiguous && band_leaves_box(*group)) {
    place = place_of(*group, drift, false);
    choice = classify_group(place, lines, pass.reach);
  }

  const bool joins = may_join(*group, choice, pass.mode);
  if (joins && !group_blocked(*group, *bk_line_of(*choice.line), drift, groups)) {
    groups.remove(group);
    add_to_line(*choice.line, group, place, lines, pass.reach.height);
    return {choice.line};
  }
  const bool starts_line = choice.match == LineMatch::none
                               ? pass.mode != Assign::to_lines
                               : pass.mode == Assign::all && choice.match != LineMatch::weak;
  if (!starts_line) return {};
  groups.remove(group);
  TEXT_LINE* line = make_line(group, place, pass.region);
  lines.insert(line, choice.line);
  return {line, true};
}

}  // namespace

BuiltLines build_lines_from_groups(DLIST<CHAR_GROUP>& groups, const AssignPass& pass, std::optional<double> slope) {
  LineColumn lines(pass.region.text_lines);
  Drift drift(blocking_of(pass.region).ref_x, slope);
  BuiltLines built;
  for (CHAR_GROUP* group = groups.front(); group;) {
    end_if_cancelled();
    CHAR_GROUP* next = groups.next_of(group);
    drift.move_to(*group, pass.reach.along);
    const auto [line, is_new] = assign_group(group, drift.value(), groups, lines, pass);
    if (is_new) {
      ++built.new_lines;
    } else if (line) {
      drift.follow(*group, *bk_line_of(*line), pass);
    }
    group = next;
  }
  built.slope = drift.slope();

  if (goes_back && pass.mode == Assign::to_lines) {
    for (CHAR_GROUP* group = groups.back(); group;) {
      CHAR_GROUP* next = groups.previous_of(group);
      drift.move_to(*group, pass.reach.along);
      assign_group(group, drift.value(), groups, lines, pass);
      group = next;
    }
  }
  return built;
}

}  // namespace tevk
