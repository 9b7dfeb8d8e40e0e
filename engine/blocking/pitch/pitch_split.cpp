/*
 * Cuts regions where the text size changes from one line to the next, and later puts them together
 * again. Splitting moves the lines from a change on, with the outlines of their groups, into new
 * regions that start with a copy of the original's figures; merging moves them back. In between,
 * the list must keep its order, since merging tells originals from parts only by comparing with
 * `regions`.
 */
#include "engine/blocking/pitch/pitch_split.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <ranges>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// Whether two neighbouring lines are of different text.
bool changes_size(const TEXT_SIZE& above, const TEXT_SIZE& below) {
  constexpr double kSameHeight = 0.0625;  // of the x-height
  constexpr double kLeastChange = 2;      // pixels
  constexpr double kSameKern = 1.5;
  constexpr int kKnownKern = 10;  // samples
  // At an x-height of 20 a sixteenth is only 1.25, so 2 pixels are allowed; at 48 it is 3, and 4.5
  // for the capitals.
  const double tolerance = std::max(kLeastChange, kSameHeight * above.x_height);
  if (std::abs(above.x_height - below.x_height) > tolerance) return true;
  if (std::abs(above.cap_height - below.cap_height) > 1.5 * tolerance) return true;
  return std::min(above.kern_count, below.kern_count) > kKnownKern &&
         std::abs(above.kern - below.kern) >= kLeastChange &&
         !approximately_equal_double(above.kern, below.kern, kSameKern);
}

void move_lines(DLIST<TEXT_LINE>& lines, POLY_REGN& from, POLY_REGN& to) {
  for (const TEXT_LINE* line : lines) {
    const BK_LINE& members = *bk_line_of(*line);
    for (const DLIST<CHAR_GROUP>* list : {&members.members, &members.held_out, &members.set_aside}) {
      for (CHAR_GROUP* group : *list) group_adopt_outlines(*group, from, to);
    }
  }
  take_lines(to, lines);
}

/// The lines of another size than the one above them.
std::vector<TEXT_LINE*> changes_in(const POLY_REGN& region) {
  std::vector<TEXT_LINE*> changes;
  const TEXT_LINE* above = nullptr;
  for (TEXT_LINE* line : region.text_lines) {
    // Each line is compared with its neighbour, not with the first of its run: x-heights of 20, 22
    // and 24 alone make no change.
    if (above && changes_size(line_size(*bk_line_of(*above)), line_size(*bk_line_of(*line)))) changes.push_back(line);
    above = line;
  }
  return changes;
}

POLY_REGN* split_off(POLY_REGN& region, TEXT_LINE* first) {
  auto* part = new POLY_REGN;
  part->copy_attributes(region);
  part->blocking_record = std::make_unique<BK_REGN>(blocking_of(region));
  DLIST<TEXT_LINE> lines;
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines, first);
  while (*at) lines.append_at_end(at.remove());
  move_lines(lines, region, *part);
  return part;
}

// After a split the copied record still has the count of more lines than its region holds, and so
// has the original's.
void count_cells(const POLY_REGN& region) {
  std::size_t count = 0;
  for (const TEXT_LINE* line : region.text_lines) count += bk_line_of(*line)->infos.size();
  blocking_of(region).cell_count = static_cast<int>(count);
}

}  // namespace

void split_regions_for_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split) {
  for (POLY_REGN* region : regions) {
    // From the last part on, each line moves only once.
    std::vector<POLY_REGN*> parts;
    for (TEXT_LINE* first : changes_in(*region) | std::views::reverse) parts.push_back(split_off(*region, first));
    parts.push_back(region);
    for (POLY_REGN* part : parts | std::views::reverse) {
      count_cells(*part);
      split.append_at_end(part);
    }
  }
}

void merge_regions_after_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split) {
  POLY_REGN* whole = nullptr;
  auto next = regions.begin();
  while (POLY_REGN* region = split.pop_front()) {
    // An original must come first, as `whole` is null until then; the parts after it go back to
    // it.
    if (next != regions.end() && region == *next) {
      whole = region;
      ++next;
    } else {
      move_lines(region->text_lines, *region, *whole);
      delete region;
    }
  }
}

}  // namespace tevk
