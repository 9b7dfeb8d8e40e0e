/*
 * Walks the letters of a region and gathers the sizes of the dots in full stops, i's and colons,
 * samples of stroke width, and counts of tiny outlines. DotSearch collects all this in run(), so
 * its results mean something only afterwards. measure_region_dots then turns them into the
 * region's figures in a fixed order, because the dot area is worked out from the speck share and
 * stroke width stored just before. measure_dot_size makes the same walk with fewer tests and
 * stores the mean dot size.
 */
#include "engine/blocking/noise/dot_measures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>
#include <vector>

#include "engine/blocking/member_letter.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr int kLeastArea = 3;  // of an outline that is more than a speck

/// The smallest values of a sample, in ascending order.
class SmallestValues {
 public:
  // The capacity has to be above 0, since add() looks at the last value as soon as the size
  // reaches it.
  explicit SmallestValues(std::size_t capacity) : capacity_(capacity) {}

  // Once full, a value below the largest pushes that one out: with a capacity of 3 and 1, 4, 6
  // kept, a 5 leaves 1, 4, 5.
  void add(float value) {
    if (values_.size() == capacity_ && value >= values_.back()) return;
    values_.insert(std::ranges::upper_bound(values_, value), value);
    if (values_.size() > capacity_) values_.pop_back();
  }
  int size() const { return static_cast<int>(values_.size()); }
  float sum(int first, int end) const {
    return std::accumulate(values_.begin() + first, values_.begin() + std::min(end, size()), 0.0f);
  }
  // `end` is cut to the number of values kept, and `first` has to lie below that, or there is
  // nothing to divide by.
  float mean(int first, int end) const { return sum(first, end) / (std::min(end, size()) - first); }

 private:
  std::size_t capacity_;
  std::vector<float> values_;
};

enum class DotTests { all, few };

/// The letters of a region, one after another.
class DotSearch {
 public:
  explicit DotSearch(const DLIST<CHAR_GROUP>& groups, DotTests tests = DotTests::all)
      : groups_(groups), has_all_tests_(tests == DotTests::all) {}

  void run() {
    for (CHAR_GROUP* group : groups_) {
      if (group->space_kind != BreakKind::none) {
        // A mark after a space has no letter before it, which makes the tests for full stops and
        // colons turn it down.
        previous_ = nullptr;
        continue;
      }
      ++specks.groups;
      for (const POLY_STEP* outline : group->outlines) outlines += outline->area_sum() >= kLeastArea;
      measure_stroke(*group);
      // What was taken for a dot must not be counted as a speck too.
      if (!find_dots(*group)) count_tiny_outlines(*group);
      previous_ = group;
    }
    // From here on tiny[n] counts the outlines of up to n pixels: 0, 2, 1, 0, 3 becomes 0, 2, 3,
    // 3, 6.
    std::partial_sum(specks.tiny.begin(), specks.tiny.end(), specks.tiny.begin());
  }

  /// The mean of their longer sides; 0 without any.
  float dot_size() const {
    // The sums are compared, not the sides of single dots: dots of 2 by 4 and 4 by 2 give 6 / 2 =
    // 3.
    return any_dots_ > 0 ? static_cast<float>(std::max(widths_, heights_)) / static_cast<float>(any_dots_) : 0;
  }

  SpeckCounts specks;
  int outlines = 0;         // without specks
  int dot_count = 0;        // of usual areas
  SmallestValues dots{50};  // areas
  SmallestValues strokes{6};
  SmallestValues i_strokes{6};

 private:
  void add_dot(const POLY_STEP& outline) {
    constexpr int kLargestDot = 98;
    ++any_dots_;
    widths_ += outline.box.width();
    heights_ += outline.box.height();
    const int area = outline.area_sum();
    // Dots outside this range still count for dot_size(), but not for the dot area.
    if (area < kLeastArea || area > kLargestDot) return;
    ++dot_count;
    dots.add(static_cast<float>(area));
  }

  bool find_dots(CHAR_GROUP& group) {
    switch (first_code(group)) {
      case u'.':
        return find_full_stop(group);
      case u'i':
        return find_i_dot(group);
      case u':':
        return has_all_tests_ && find_colon(group);
      default:
        return false;
    }
  }

  // Looks past one space at most, and gives null at the end of the list.
  const CHAR_GROUP* next_letter(const CHAR_GROUP& group) const {
    const CHAR_GROUP* next = groups_.next_of(&group);
    return next && next->space_kind != BreakKind::none ? groups_.next_of(next) : next;
  }

  bool find_full_stop(const CHAR_GROUP& group) {
    // In a row of dots the one before is no letter or digit, so follows_word would refuse all but
    // the first. The fewer tests let such dots through.
    const bool is_in_row = !has_all_tests_ && previous_ && group.flags.has(GroupFlag::row_repeat);
    if (!is_in_row && !follows_word(group)) return false;
    if (const POLY_STEP* outline = group.outlines.front()) add_dot(*outline);
    return true;
  }

  /// Whether a full stop stands where it should, and is no larger.
  bool follows_word(const CHAR_GROUP& group) const {
    constexpr double kWidestGap = 2;  // dots, before the last full stop
    if (!previous_ || !reads_as_alnum(*previous_)) return false;
    const LineRows& rows = group.rows;
    const int height = group.box.height(), x_height = rows.base - rows.mean;
    // With the baseline at 100 and a dot 4 high, its top may lie from 93 to 99.
    if (group.box.top >= rows.base || group.box.bottom <= rows.base - height) return false;
    if (2 * height >= x_height || (has_all_tests_ && x_height >= 14 * height)) return false;

    const int gap = group.box.left - previous_->box.right;
    const CHAR_GROUP* next = next_letter(group);
    if (!next) return gap < kWidestGap * group.box.width();
    // The dot has to stand nearer to the letter before it than to the next one. After a gap of 3,
    // the next gap must be at least 4, or 2 with the slack.
    const int slack = has_all_tests_ ? 2 : 0;
    return next->box.left - group.box.right + slack > gap && reads_as_alnum(*next);
  }

  bool find_i_dot(CHAR_GROUP& group) {
    const CHAR_RESULT& result = *group.starting_results.front();
    const POLY_STEP* dot = result_outlines_above_mean(result, groups_).first;
    if (!dot) return false;
    const I2BOX& box = group.box;
    const double width = box.width();
    // Sampled before the dot is judged, so an i whose dot is refused still tells how thick the
    // strokes are.
    i_strokes.add(std::abs(group_area(group)) * 1.15f / box.height());

    if (dot->box.width() > 2 * dot->box.height()) return false;
    if (has_all_tests_) {
      // Over a letter 10 wide, the dot must begin left of 7 and end right of 3. A slanted letter
      // is excused from this.
      const bool is_over_stem = dot->box.left < box.left + 0.7 * width && dot->box.right > box.left + 0.3 * width;
      if (dot->area_sum() <= 1 || 5 * dot->box.width() <= width) return false;
      if (!is_over_stem && group_slant(group).x == 0) return false;
    }
    add_dot(*dot);
    return true;
  }

  bool find_colon(const CHAR_GROUP& group) {
    if (!previous_ || group.outlines.size() != 2 || !reads_as_alnum(*previous_)) return false;
    const POLY_STEP& a = *group.outlines.front();
    const POLY_STEP& b = *group.outlines.back();
    if (a.box.v_overlap(b.box) >= 0 || a.box.h_overlap(b.box) <= 0) return false;
    // Both outlines are judged before either is added, so a pair with one bad half leaves no trace
    // in the measures.
    for (const POLY_STEP* outline : group.outlines) {
      if (outline->area_sum() < kLeastArea) return false;
      if (outline->box.top >= group.rows.base || outline->box.bottom <= group.rows.mean) return false;
    }
    add_dot(a);
    add_dot(b);
    return true;
  }

  /// The ink of a letter by the length of its strokes.
  void measure_stroke(const CHAR_GROUP& group) {
    // The length is estimated from the box: an n 10 wide and 15 high has 10 + 24 = 34 of stroke,
    // so 68 pixels of ink make it 2 thick.
    const float width = group.box.width(), height = group.box.height();
    float length = 0;
    switch (first_code(group)) {
      case u'l':
        length = height;
        break;
      case u'u':
      case u'n':
        length = width + 1.6f * height;
        break;
      case u'r':
        length = 0.7f * width + height;
        break;
      default:
        return;
    }
    const int area = std::abs(group_area(group));
    if (area > 0) strokes.add(area / length);
  }

  void count_tiny_outlines(const CHAR_GROUP& group) {
    for (const POLY_STEP* outline : group.outlines) {
      const int size = std::max(outline->box.width(), outline->box.height());
      if (size > 0 && size < static_cast<int>(specks.tiny.size())) ++specks.tiny[size];
    }
  }

  // Held by reference, so the list has to outlive the search.
  const DLIST<CHAR_GROUP>& groups_;
  const bool has_all_tests_;
  const CHAR_GROUP* previous_ = nullptr;
  // Of dots of any area
  int any_dots_ = 0;
  int widths_ = 0;
  int heights_ = 0;
};

/// All specks but the few largest.
int usual_specks(const std::array<int, 5>& tiny) {
  // Needs the running totals that run() leaves. With 60 outlines up to size 2, 98 up to 3 and 100
  // up to 4, the answer is 98. It is 0 only when tiny[4] is 0.
  constexpr int kMost = 97;  // percent
  for (int size : {2, 3, 4}) {
    if (tiny[4] > 0 && 100 * tiny[size] / tiny[4] >= kMost) return tiny[size];
  }
  return 0;
}

float stroke_width(const DotSearch& found) {
  const int strokes = found.strokes.size();
  if (strokes >= 3) return found.strokes.mean(0, strokes);
  // With fewer than three samples from other letters, those of the i fill up to six: two strokes
  // take in up to four.
  const int i_strokes = std::min(found.i_strokes.size(), 6 - strokes);
  if (strokes + i_strokes == 0) return 0;
  return (found.strokes.sum(0, strokes) + found.i_strokes.sum(0, i_strokes)) / (strokes + i_strokes);
}

/// The mean of the smaller dots. Where there are specks, these may be among the smallest.
float usual_dot_area(const DotSearch& found, float speck_share) {
  // Needs at least one dot. Without many specks, 8 dots give the mean of the smallest 4, 30 that
  // of the smallest 6, and 100 that of the smallest 10.
  constexpr float kManySpecks = 0.3f;
  const int count = found.dot_count;
  if (speck_share >= kManySpecks) return count > 20 ? found.dots.mean(3, count / 2) : found.dots.mean(0, count);
  return found.dots.mean(0, count < 11 ? std::max(count / 2, 1) : std::max(count / 10, 6));
}

float dot_area(const DotSearch& found, const POLY_REGN& region) {
  constexpr int kEnoughDots = 11;
  const float by_x_height = std::max(4.0f, region.x_height * region.x_height / 25);
  float area = by_x_height;
  if (found.dot_count > 0) {
    area = usual_dot_area(found, region.speck_share);
    // A single dot is not believed when it is less than half of what the x-height suggests: at 20
    // that is 16, which replaces a dot of 5.
    if (found.dot_count == 1 && by_x_height > 2 * area) area = by_x_height;
  }
  area = std::max(area, 3.0f);
  if (found.dot_count >= kEnoughDots) return area;

  // Few dots have to fit the strokes.
  const float by_stroke = 0.9f * region.stroke_width * region.stroke_width;
  // Strokes 3 thick suggest 8.1, so an area above 18.6 is cut to 10.5. Very thin strokes are no
  // guide and leave the area alone.
  if (region.stroke_width <= 1.2f || by_stroke <= 1) return area;
  if (area > 2.3f * by_stroke) return 1.3f * by_stroke;
  return area < 0.001f * by_stroke ? 0.6f * by_stroke : area;
}

}  // namespace

SpeckCounts measure_dot_size(POLY_REGN& region) {
  DotSearch found(region.groups, DotTests::few);
  found.run();
  region.dot_size = found.dot_size();
  return found.specks;
}

SpeckCounts measure_region_dots(POLY_REGN& region) {
  DotSearch found(region.groups);
  found.run();
  // At least 1, so that a region without letters gives shares of 0 instead of a division by zero.
  const float groups = std::max(found.specks.groups, 1);
  region.speck_share = usual_specks(found.specks.tiny) / groups;
  region.outlines_per_group = found.outlines / groups;
  region.stroke_width = stroke_width(found);
  region.dot_area = dot_area(found, region);
  return found.specks;
}

}  // namespace tevk
