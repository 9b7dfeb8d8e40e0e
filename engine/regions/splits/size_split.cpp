#include "engine/regions/splits/size_split.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <span>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/letter_share.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "engine/model/regions/region_order.h"
#include "engine/regions/columns/region_parts.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr double kOtherSize = 1.9;  // between line heights
constexpr double kConflict = 0.25;  // common rows of two lines, as a share of the lower one's height
INT_THRESHOLD sizesplit_skip_sparse{0};

double height_of(const BK_LINE& line) { return line.baseline - line.top_line; }

/// Whether no other line shares rows and columns with this one.
bool is_clear_of_others(const BK_LINE& line, const DLIST<TEXT_LINE>& lines) {
  for (const TEXT_LINE* text_line : lines) {
    const BK_LINE& other = *bk_line_of(*text_line);
    const double common = std::min(line.baseline, other.baseline) - std::max(line.top_line, other.top_line);
    const double limit = std::max(0.0, kConflict * std::min(height_of(line), height_of(other)));
    const bool share_columns = std::min(line.right, other.right) > std::max(line.left, other.left);
    if (&other != &line && common > limit && share_columns) return false;
  }
  return true;
}

/// The first line from `first` on that has another text size than those between; null for none.
TEXT_LINE* find_size_change(const DLIST<TEXT_LINE>& lines, TEXT_LINE* first, int min_height) {
  double largest = -1, smallest = INT_MAX;
  const BK_LINE *above = nullptr, *last_large = nullptr;
  for (TEXT_LINE* text_line = first; text_line; text_line = lines.next_of(text_line)) {
    const BK_LINE& line = *bk_line_of(*text_line);
    const double height = height_of(line);
    const bool counts = height >= min_height;
    if (counts && largest > kOtherSize * height) {
      if (!last_large) last_large = above;
      if (is_clear_of_others(*last_large, lines)) return text_line;
      last_large = above;
    } else if (counts) {
      last_large = nullptr;
      const bool rises = height > kOtherSize * smallest && !(sizesplit_skip_sparse && line_is_sparse(*above));
      if (rises && is_clear_of_others(line, lines)) return text_line;
    }
    if (counts || largest < 0) {
      largest = std::max(largest, height);
      smallest = std::min(smallest, height);
    }
    above = &line;
  }
  return nullptr;
}

/// Frees the lines from one on; their members become groups of a region. Answers the box of the lines.
I2BOX dissolve_lines_from(TEXT_LINE& first, POLY_REGN& region, DLIST<CHAR_GROUP>& groups) {
  I2BOX box;
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines, &first);
  while (const TEXT_LINE* line = *at) {
    box |= line->box;
    BK_LINE& members = *bk_line_of(*line);
    for (DLIST<CHAR_GROUP>* list : {&members.members, &members.held_out, &members.set_aside}) groups.splice_back(*list);
    drop_line(region, at);
  }
  return box;
}

void take_groups_inside(const I2BOX& box, DLIST<CHAR_GROUP>& from, DLIST<CHAR_GROUP>& to) {
  const auto is_inside = [&box](const CHAR_GROUP& group) { return box.contains(group.box); };
  take_matching(from, is_inside, [&to](CHAR_GROUP* group) { to.append_at_end(group); });
}

/// Makes a region of the lines from one on, behind the old one in the tree. It has their groups and no lines.
POLY_REGN* cut_off_lines(POLY_REGN& region, TEXT_LINE* first) {
  POLY_REGN* lower = make_part(region).release();
  const I2BOX box = dissolve_lines_from(*first, region, lower->groups);
  take_groups_inside(box, region.loose_groups, lower->groups);
  for (CHAR_GROUP* group : lower->groups) group_adopt_outlines(*group, region, *lower);
  DLIST_ITERATOR<POLY_BASE>(region.parent->children, &region).append_after(lower);
  return lower;
}

void rebuild_lines(BlockingPage& page, ISLIST<POLY_REGN>& regions) {
  screen_narrow_components(regions, page.textual_pdf);
  assign_lines(regions, page.image.x_resolution(), page.skew);
  boxup_text_regions(page, regions);
}

bool may_be_split(const POLY_REGN& region) {
  return region.text_hint() == Hint::undecided && region.parent &&
         regntidy_min_width_in_spacings * blocking_of(region).line_spacing <= region.box.width();
}

/// What it costs to build a region's lines anew, in groups.
int rebuilding_cost(const POLY_REGN& region) {
  constexpr std::size_t kForLine = 6;
  const std::size_t rest = region.loose_groups.size() + kForLine * region.text_lines.size();
  return blocking_of(region).member_count + static_cast<int>(rest);
}

/// How much may be built anew before regions are split at once. On dirty paper line after line is split off, and all
/// below it is built again each time.
int rebuilding_allowance(const ISLIST<POLY_REGN>& regions) {
  constexpr int kAnyPage = 50'000;
  int whole_page = 0;
  for (const POLY_REGN* region : regions) whole_page += rebuilding_cost(*region);
  return std::max(kAnyPage, whole_page);
}

enum class Cuts { first, all };

/// The lines where the text size changes, from the bottom up.
std::vector<TEXT_LINE*> find_cuts(const POLY_REGN& region, Cuts cuts) {
  std::vector<TEXT_LINE*> found;
  if (!may_be_split(region)) return found;
  TEXT_LINE* line = region.text_lines.front();
  while ((line = find_size_change(region.text_lines, line, blocking_of(region).min_height))) {
    found.push_back(line);
    if (cuts == Cuts::first) break;
  }
  std::ranges::reverse(found);
  return found;
}

/// Makes regions of the lines from each cut on. All then have groups and no lines.
ISLIST<POLY_REGN> split_at(POLY_REGN& region, std::span<TEXT_LINE* const> cuts) {
  blocking_of(region).x_heights_done = false;
  ISLIST<POLY_REGN> parts;
  for (TEXT_LINE* cut : cuts) parts.insert_at_front(cut_off_lines(region, cut));
  dissolve_lines(region);
  return parts;
}

void split_regions(BlockingPage& page) {
  int allowance = rebuilding_allowance(page.text_regions);
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const int cost = rebuilding_cost(*region);
    const bool may_look_again = cost <= allowance;
    const std::vector<TEXT_LINE*> cuts = find_cuts(*region, may_look_again ? Cuts::first : Cuts::all);
    if (cuts.empty()) {
      at.next();
      continue;
    }
    ISLIST<POLY_REGN> parts = split_at(*region, cuts);
    for (POLY_REGN* part : parts) at.append(part);
    parts.insert_at_front(region);
    // Any part may vanish while the lines are built anew.
    at.previous();
    rebuild_lines(page, parts);
    at.next();
    if (may_look_again) {
      allowance -= cost;
    } else {
      for (std::size_t i = 0; i < parts.size(); ++i) at.next();
    }
  }
}

/// Gives the small groups that the line assignment left over to lines that they stand on.
void attach_small_groups(const POLY_REGN& region) {
  DLIST_ITERATOR<CHAR_GROUP> at(blocking_of(region).small_groups);
  at.begin();
  while (const CHAR_GROUP* group = *at) {
    if (const TEXT_LINE* line = box_fits_line_band(*group, region.text_lines)) {
      bk_line_of(*line)->set_aside.append_at_end(at.remove());
    } else {
      at.next();
    }
  }
}

}  // namespace

void size_split(BlockingPage& page) {
  boxup_text_regions(page);
  split_regions(page);
  for (const POLY_REGN* region : page.text_regions) attach_small_groups(*region);
  boxup_text_regions(page);
  page.text_regions.shallow_clear();
  page.other_regions.shallow_clear();
  collect_in_reading_order(page.tree, page.text_regions, page.other_regions, page.sure_text, page.skew);
}

}  // namespace tevk
