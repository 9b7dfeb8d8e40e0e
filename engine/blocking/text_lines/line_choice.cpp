// Which line a group belongs to, and which lines are parts of one.
#include <algorithm>
#include <cmath>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Finds the text line that a group of characters belongs to, and joins lines that prove to be
// parts of one. The search walks down from the first line that reaches below the group's top and
// rates each line until one lies far enough below. An overlap of more than half the group or half
// the line can give a clear match, a smaller one only a weak match. A line that matches clearly
// first absorbs its neighbours, so the search changes the column it walks through, and what it
// remembers has to follow each merge.
INT_THRESHOLD takes_distant_lines{0};   // also those that a group doesn't reach
INT_THRESHOLD caps_span{0};             // of a group at the height of the line
INT_THRESHOLD limits_group_height{0};   // by the mean height of the line
INT_THRESHOLD refuses_tall_groups{0};   // those that rise far above the line
INT_THRESHOLD measures_to_band{0};      // also the distance of the group's middle from the band
INT_THRESHOLD prefers_equal_height{0};  // where several lines match
INT_THRESHOLD merges_sparse_lines{0};   // into taller ones that they overlap

// In heights of the line
constexpr double kCloseOverlap = 0.125;
constexpr double kLargestRest = 0.5;  // of a group that overlaps its line weakly

double height_of(const BK_LINE& line) { return line.bottom - line.top; }
double middle_of(const BK_LINE& line) { return (line.top + line.bottom) / 2; }

// Negative for lines that are apart: 100 to 140 and 150 to 190 give -10.
double common_height(const BK_LINE& a, const BK_LINE& b) {
  return std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
}
int common_width(const BK_LINE& line, Stretch stretch) {
  return std::min(line.right, stretch.to) - std::max(line.left, stretch.from);
}

/// Distance of a value from a range; 0 inside.
double distance(double value, double from, double to) { return std::max({0.0, from - value, value - to}); }

// The members carry the best answer so far, so an object serves for one group and one run.
class LineSearch {
 public:
  LineSearch(const GroupPlace& group, LineColumn& lines, const LineReach& reach)
      : group_(group), lines_(lines), reach_(reach) {}

  // Where no line matches, the answer carries the line that a new one has to precede, or null for
  // the end of the column.
  LineChoice run() {
    TEXT_LINE* line = lines_.first_below(group_.top);
    // The next line is read only after the rating, which may free the neighbours but keeps the
    // rated line itself.
    for (; line && !lies_below(*bk_line_of(*line)); line = lines_.next_of(line)) consider(*line);
    if (!next_line_) next_line_ = line;

    // Several clear matches still give a clear answer if just one of them has the height of the
    // group.
    if (match_ == LineMatch::ambiguous && equal_height_count_ == 1) return {LineMatch::clear, equal_height_};
    if (match_ == LineMatch::none || (match_ == LineMatch::weak && passes_between_)) {
      return {LineMatch::none, next_line_};
    }
    return {match_, choice_};
  }

 private:
  double span() const { return group_.bottom - group_.top; }
  Stretch width() const { return {group_.box.left, group_.box.right}; }
  bool lies_below(const BK_LINE& line) const {
    // For a group that ends at 150 and a reach of 30, a line from 155 to 175 is still rated, while
    // one from 160 to 185 ends the search.
    return line.top >= group_.bottom && line.bottom - reach_.height >= group_.bottom;
  }
  bool is_near(const BK_LINE& line) const {
    return group_.box.right > line.left - reach_.along && group_.box.left < line.right + reach_.along;
  }

  void consider(TEXT_LINE& text_line) {
    const BK_LINE& line = *bk_line_of(text_line);
    const double end = caps_span ? std::min(group_.bottom, group_.top + height_of(line)) : group_.bottom;
    const double overlap = std::min(line.bottom, end) - std::max(group_.top, line.top);
    // Both halves must be missed for a weak match: a group from 130 to 160 shares 10 with a line
    // from 100 to 140, less than 15 and 20. A group from 110 to 134 shares 24 and goes on to the
    // other tests.
    if (2 * overlap <= span() && 2 * overlap <= height_of(line)) {
      if (match_ <= LineMatch::weak) consider_weak(text_line, overlap);
    } else if (is_near(line) && !is_parted_from(line)) {
      if (accepts_height(line)) consider_clear(text_line);
    } else if (match_ <= LineMatch::weak) {
      // Text of the same row that stands too far away.
      passes_between_ = true;
      next_line_ = group_.box.left > line.right ? lines_.next_of(&text_line) : &text_line;
    }
  }

  void consider_weak(TEXT_LINE& text_line, double overlap) {
    const BK_LINE& line = *bk_line_of(text_line);
    const bool is_small_enough = group_.box.height() - overlap <= kLargestRest * height_of(line);
    // Equal overlaps keep the earlier line, unless the distance from the members speaks for the
    // later one.
    const bool is_better = overlap > best_overlap_ || lies_closer(line, overlap);
    if (is_small_enough && is_better && is_near(line)) {
      match_ = LineMatch::weak;
      choice_ = &text_line;
      best_overlap_ = overlap;
    }
    if (!next_line_ && middle_of(line) > (group_.top + group_.bottom) / 2) next_line_ = &text_line;
  }

  /// Between two lines that a low group barely touches, its distance from their members decides.
  bool lies_closer(const BK_LINE& line, double overlap) const {
    // Both overlaps are held against the height of the later line: at 40, each must lie between 0
    // and 5, and the box must be lower than 10. The later line is then measured from the bottom of
    // the box, the earlier one from its top.
    const double close = kCloseOverlap * height_of(line);
    if (!choice_ || overlap <= 0 || overlap >= close || best_overlap_ <= 0 || best_overlap_ >= close) return false;
    if (group_.box.height() >= 2 * close) return false;
    const auto [from, to] = width();
    return line_vertical_distance(line, from, to, group_.box.bottom) <
           line_vertical_distance(*bk_line_of(*choice_), from, to, group_.box.top);
  }

  void consider_clear(TEXT_LINE& text_line) {
    // Comes first because it can move the line's edges, which are measured below, and can free the
    // present choice.
    merge_parts(text_line);
    const BK_LINE& line = *bk_line_of(text_line);
    // A line from 100 to 140 has its middle at 120, so a group from 125 to 150 is 5 away. Measured
    // to the band it is 0, as the group's middle of 137.5 lies inside.
    double away = distance(middle_of(line), group_.top, group_.bottom);
    if (measures_to_band) {
      away = std::min(away, distance((group_.top + group_.bottom) / 2, line.top, line.bottom));
    }
    const bool stands_over = common_width(line, width()) > 0;
    // A choice that was just merged into this line is null here, so the merged line replaces it
    // and doesn't count as a second match.
    const bool is_first = match_ <= LineMatch::weak || !choice_;
    if (match_ != LineMatch::ambiguous) match_ = is_first ? LineMatch::clear : LineMatch::ambiguous;
    if (is_first || away < distance_ || (away == distance_ && stands_over && !choice_stands_over_)) {
      choice_ = &text_line;
      distance_ = away;
      choice_stands_over_ = stands_over;
    }
    if (prefers_equal_height && approximately_equal_double(line.mean_height, group_.box.height(), 1.5)) {
      equal_height_ = &text_line;
      ++equal_height_count_;
    }
  }

  /// Merges the line's neighbours into it where they are parts of it.
  void merge_parts(TEXT_LINE& text_line) {
    BK_LINE& line = *bk_line_of(text_line);
    const auto merge_on_side = [&](auto neighbour_of) {
      TEXT_LINE* other = neighbour_of(&text_line);
      // The line grows with each merge, so a neighbour farther off may come to share height with
      // it. The first one that doesn't ends the walk on this side.
      while (other && common_height(line, *bk_line_of(*other)) > 0) {
        // Fetched before the merge, which frees the other line.
        TEXT_LINE* next = neighbour_of(other);
        if (lines_should_merge(line, *bk_line_of(*other), width(), reach_)) merge(text_line, *other);
        other = next;
      }
    };
    merge_on_side([&](TEXT_LINE* at) { return lines_.next_of(at); });
    merge_on_side([&](TEXT_LINE* at) { return lines_.previous_of(at); });
  }

  void merge(TEXT_LINE& into, TEXT_LINE& gone) {
    if (choice_ == &gone) choice_ = nullptr;
    if (next_line_ == &gone) next_line_ = &into;
    if (equal_height_ == &gone) equal_height_count_ = 0;
    // The column finds the line's place by its old bottom, so this is kept before the merge
    // changes it.
    const double bottom = bk_line_of(into)->bottom;
    line_merge(*bk_line_of(into), *bk_line_of(gone), reach_.height);
    lines_.line_has_grown(into, bottom);
    lines_.free(&gone);
  }

  bool is_parted_from(const BK_LINE& line) const {
    // The group may stand on either side of the line, so separators are looked for on both, but
    // only where the two share no width.
    const int middle = group_.box.centre().x;
    return common_width(line, width()) <= 0 &&
           (has_separator_between(line.right, middle, group_.box.top, group_.box.bottom) ||
            has_separator_between(middle, line.left, group_.box.top, group_.box.bottom));
  }

  bool accepts_height(const BK_LINE& line) const {
    const double height = group_.box.height();
    // At a mean height of 20, groups up to 60 pass this limit, those up to 80 only over the line
    // or close beside it, and higher ones never.
    if (limits_group_height && height > 3.0 * line.mean_height) {
      Stretch near = width();
      near.from -= static_cast<int>(0.35 * reach_.along);
      near.to += static_cast<int>(0.35 * reach_.along);
      if (height > 4.0 * line.mean_height || common_width(line, near) <= 0) return false;
    }
    if (!refuses_tall_groups) return true;
    // The group's top may rise above the line by less than half the line's height.
    return 3.0 * line.mean_height >= height && height_of(line) > 2 * (line.top - group_.top);
  }

  const GroupPlace& group_;
  LineColumn& lines_;
  const LineReach& reach_;

  LineMatch match_ = LineMatch::none;
  TEXT_LINE* choice_ = nullptr;
  // Minus infinity lets a negative overlap, which is a gap, win as well; with 0 the line has to
  // share some height.
  double best_overlap_ = takes_distant_lines ? -INFINITY : 0;  // of the weak matches
  double distance_ = 0;                                        // of the choice's middle from a clear match
  bool choice_stands_over_ = false;

  TEXT_LINE* next_line_ = nullptr;  // the first one behind a new line of this group
  bool passes_between_ = false;

  // Used only while the count is 1.
  TEXT_LINE* equal_height_ = nullptr;
  int equal_height_count_ = 0;
};

}  // namespace

// Lines may be merged and freed during the call, so pointers to lines of this column that were
// taken earlier may no longer hold.
LineChoice classify_group(const GroupPlace& group, LineColumn& lines, const LineReach& reach) {
  return LineSearch(group, lines, reach).run();
}

bool lines_should_merge(const BK_LINE& a, const BK_LINE& b, Stretch group, const LineReach& reach) {
  constexpr double kCommonHeight = 0.7;  // of each line
  constexpr double kLargestSpan = 1.5;   // mean heights
  // What the higher line may miss of both together, in its height
  constexpr double kSmallRest = 0.25;
  constexpr double kRest = 0.5;

  // The line that shares more width with the group is the near one; the group can then bridge the
  // gap from it to the far one.
  const bool a_is_nearer = common_width(a, group) >= common_width(b, group);
  const BK_LINE& near = a_is_nearer ? a : b;
  const BK_LINE& far = a_is_nearer ? b : a;
  const double highest = std::max(height_of(a), height_of(b));
  const double span = std::max(a.bottom, b.bottom) - std::min(a.top, b.top);
  if (span >= reach.height && span >= kLargestSpan * std::max(a.mean_height, b.mean_height)) return false;
  const double rest = span - highest;
  // Lines from 100 to 140 and 110 to 150 span 50, so the rest is 10, a quarter of 40. That is
  // still allowed if 40 is below the reach in height.
  if (rest >= kSmallRest * highest && (rest >= kRest * highest || highest >= reach.height)) return false;

  const double common = common_height(a, b);
  const double lowest = std::min(height_of(a), height_of(b));
  // First case, pieces side by side: they share most of the higher one's height, are within reach,
  // and no separator stands between them in the shared rows.
  if (common > kCommonHeight * highest) {
    const bool is_in_reach = far.left < std::max(near.right, group.to) + reach.along &&
                             far.right > std::min(near.left, group.from) - reach.along;
    const int top = static_cast<int>(std::max(a.top, b.top));
    const int bottom = static_cast<int>(std::min(a.bottom, b.bottom));
    if (is_in_reach && !has_separator_between(a.right, b.left, top, bottom) &&
        !has_separator_between(b.right, a.left, top, bottom)) {
      return true;
    }
  }
  // From here on the lines must overlap in width. A low line then merges if most of its own height
  // lies within the other.
  if (std::min(a.right, b.right) <= std::max(a.left, b.left)) return false;
  if (common > kCommonHeight * lowest) return true;
  const BK_LINE& upper = a.top < b.top ? a : b;
  const BK_LINE& lower = a.top < b.top ? b : a;
  return merges_sparse_lines && common > 0 && line_is_sparse(upper) && height_of(lower) > height_of(upper);
}

}  // namespace tevk
