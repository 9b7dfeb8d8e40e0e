// Text lines whose members are too small to be characters.
#include "engine/blocking/noise/noise_lines.h"

#include <cmath>
#include <cstdlib>

#include "engine/blocking/block_records.h"
#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/noise/noise_statistics.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/groups/group_measures.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kLeastSize = 5;  // pixels

const CHAR_GROUP& first_member(const TEXT_LINE& line) { return *bk_line_of(line)->members.front(); }

// Guards begin_with_like_characters, which takes the first member of a line without checking that
// there is one.
bool all_have_members(const DLIST<TEXT_LINE>& lines) {
  for (const TEXT_LINE* line : lines) {
    if (line->first_group || line->end_group || bk_line_of(*line)->members.empty()) return false;
  }
  return true;
}

// The other region has to reach beyond this box both above and below, so a region never counts as
// its own neighbour.
bool has_longer_neighbour(const I2BOX& box, const ISLIST<POLY_REGN>& regions) {
  constexpr int kReach = 10;  // widths
  for (const POLY_REGN* region : regions) {
    const I2BOX& other = region->box;
    const bool is_longer = other.top < box.top && other.bottom > box.bottom;
    if (is_longer && std::abs(other.left - box.right) < kReach * box.width()) return true;
  }
  return false;
}

// Needs at least one line, for the means. A single first character that is too far from the mean
// width or height fails the whole region.
bool begin_with_like_characters(const DLIST<TEXT_LINE>& lines) {
  constexpr double kFactor = 1.3;
  double width = 0, height = 0;
  for (const TEXT_LINE* line : lines) {
    width += first_member(*line).box.width();
    height += first_member(*line).box.height();
  }
  width /= static_cast<double>(lines.size());
  height /= static_cast<double>(lines.size());
  for (const TEXT_LINE* line : lines) {
    const I2BOX& box = first_member(*line).box;
    if (!approximately_equal_double(box.width(), width, kFactor)) return false;
    if (!approximately_equal_double(box.height(), height, kFactor)) return false;
  }
  return true;
}

/// Whether the region is a column of single characters.
bool is_vertical_stack(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  // A region 20 wide has to be at least 88 high. Two or three lines are weak evidence, so they
  // also need a longer neighbour.
  constexpr double kLeastAspect = 4.4;
  constexpr std::size_t kFewLines = 4;
  const DLIST<TEXT_LINE>& lines = region.text_lines;
  if (region.region_type != TEXT_REGN || region.box.height() < dblmuldbl(kLeastAspect, region.box.width()))
    return false;
  if (lines.size() < 2 || !all_have_members(lines)) return false;
  return (lines.size() >= kFewLines || has_longer_neighbour(region.box, regions)) && begin_with_like_characters(lines);
}

/// The mean height of the members; that of dots in a row is their distance. None when there is nothing to measure.
std::optional<double> mean_size(const TEXT_LINE& line) {
  // Dots of a row with left edges at 0, 12 and 24 give (12 + 12) / 2 = 12, as the last has no next
  // one to measure to. A lone dot gives none.
  const DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  const bool has_x_height = !line.flags.has(TextLineFlag::no_x_height);
  int sum = 0, count = 0;
  for (const CHAR_GROUP* group : members) {
    if (group->flags.has(GroupFlag::row_repeat)) {
      const CHAR_GROUP* next = members.next_of(group);
      if (!next) continue;
      sum += next->box.left - group->box.left;
    } else if (has_x_height) {
      sum += group->rows.base - group->rows.mean;
    }
    // Without an x-height, ordinary members are counted with a size of 0, which draws the line
    // towards noise.
    ++count;
  }
  if (count == 0) return std::nullopt;
  return static_cast<double>(sum) / count;
}

// Spares a lone flat stroke that mean_size would condemn. A member 30 wide and 5 high passes if
// its ink is at least 75, half of its box.
bool is_dash(const DLIST<CHAR_GROUP>& members) {
  constexpr int kShortest = 3, kLongest = 11;  // heights
  if (members.size() != 1) return false;
  const CHAR_GROUP& group = *members.front();
  const int width = group.box.width(), height = group.box.height();
  return height > 0 && width >= kShortest * height && width <= kLongest * height &&
         std::abs(group_area(group)) * 2 >= width * height;
}

// A line with nothing to measure counts as too small, while a mean of exactly 5 is kept.
bool is_noise(const TEXT_LINE& line) {
  const std::optional<double> size = mean_size(line);
  return (!size || *size < kLeastSize) && !is_dash(bk_line_of(line)->members);
}

/// Answers whether there were any.
bool remove_noise_lines(POLY_REGN& region) {
  const std::size_t line_count = region.text_lines.size();
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines);
  at.begin();
  while (const TEXT_LINE* line = *at) {
    if (!is_noise(*line)) {
      at.next();
      continue;
    }
    // This has to come before drop_line, as it still needs the members of the line.
    for (const CHAR_GROUP* group : bk_line_of(*line)->members) count_removed(*group, region.removed_from_lines);
    // No next() follows, so the loop relies on drop_line to move the iterator on.
    drop_line(region, at);
  }
  return region.text_lines.size() < line_count;
}

/// Regions without lines leave the text; those inside a graphic become a part of it.
void drop_empty_regions(BlockingPage& page) {
  // Destroyed only after the walk, because one region may take others with it and the iterator is
  // still in the list.
  std::vector<POLY_REGN*> empty;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const bool is_empty = region->text_lines.empty() && region->text_hint() != Hint::yes;
    const POLY_REGN* parent = as_region(region->parent);
    if (is_empty && parent && parent->is_graphic()) {
      region->region_type = GRAPHIC_REGN;
      // The region leaves the list of text but is not destroyed, as it stays under its parent in
      // the tree.
      at.remove();
      continue;
    }
    if (is_empty) empty.push_back(region);
    at.next();
  }
  destroy_text_regions(page, empty);
}

}  // namespace

// Stacks of single characters are neither counted nor cleaned. Other regions are counted before
// their lines go, so that the statistics include the noise, and their line spacing is measured
// anew if any line was dropped.
void remove_noise(BlockingPage& page) {
  TextnessCounts counts;
  for (POLY_REGN* region : page.text_regions) {
    if (is_vertical_stack(*region, page.text_regions)) continue;
    counts.add(*region);
    if (remove_noise_lines(*region)) measure_line_spacing(blocking_of(*region), *region);
  }
  drop_empty_regions(page);
  counts.publish();
}

}  // namespace tevk
