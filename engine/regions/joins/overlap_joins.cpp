// Joins text regions that lie in one another.
#include "engine/regions/joins/overlap_joins.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Whether the regions together would lie in two columns or more.
bool span_columns(const POLY_REGN& a, const POLY_REGN& b, const DLIST<POLY_BASE>& columns) {
  constexpr int kMargin = 10;
  I2BOX both = a.box;
  both |= b.box;
  both.outset(-kMargin, -kMargin);
  int count = 0;
  for (const POLY_BASE* column : columns) count += column->box.overlaps(both);
  return count >= 2;
}

/// Gives a speck below a region's text to the other region, when it lies in that one's first line. A speck on its own
/// is joined as a region.
void move_stray_speck(POLY_REGN& region, POLY_REGN& other, const ISLIST<POLY_REGN>& text_regions) {
  constexpr int kSpeckSize = 12;  // pixels
  if (region.text_lines.size() < 2 || other.text_lines.empty()) return;
  TEXT_LINE* last = region.text_lines.back();
  const TEXT_LINE* first = other.text_lines.front();
  DLIST<CHAR_GROUP>& members = bk_line_of(*last)->members;
  if (!first->box.contains(last->box) || members.size() != 1) return;
  CHAR_GROUP* speck = members.front();
  if (speck->box.width() >= kSpeckSize || speck->box.height() >= kSpeckSize) return;

  members.remove(speck);
  line_add_component(*bk_line_of(*first), speck);
  group_adopt_outlines(*speck, region, other);
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines, last);
  drop_line(region, at);
  for (POLY_REGN* changed : {&region, &other}) {
    box_region_lines(*changed, text_regions);
    blocking_of(*changed).x_heights_done = false;
  }
  measure_line_spacing(blocking_of(region), region);
}

/// Whether one region is a heading whose letters do no more than reach into the text below, or the other way round.
/// Specks and parts of letters have any size, and so has a poor line of a torn column.
bool are_heading_and_text(const POLY_REGN& a, const POLY_REGN& b) {
  constexpr std::size_t kFewMembers = 3;
  constexpr double kLikeXHeight = 1.8;
  if (approximately_equal_double(a.x_height, b.x_height, kLikeXHeight)) return false;
  const POLY_REGN &upper = a.box.top < b.box.top ? a : b, &lower = &upper == &a ? b : a;
  const TEXT_LINE &last = *upper.text_lines.back(), &first = *lower.text_lines.front();
  const int overlap = a.box.v_overlap(b.box);
  return 2 * overlap < std::min(last.box.height(), first.box.height()) && !sizes_agree(last, first, -overlap) &&
         std::min(bk_line_of(last)->members.size(), bk_line_of(first)->members.size()) > kFewMembers;
}

POLY_REGN* find_partner(POLY_REGN& region, BlockingPage& page) {
  for (POLY_REGN* other : page.text_regions) {
    if (other == &region || other->text_hint() == Hint::yes || !other->box.overlaps(region.box)) continue;
    if (span_columns(region, *other, page.margins)) continue;
    move_stray_speck(region, *other, page.text_regions);
    if (!other->box.overlaps(region.box) || region_line_gap(region, *other) >= 1) continue;
    if (!are_heading_and_text(region, *other)) return other;
  }
  return nullptr;
}

/// Moves the region up to the first node that the other one lies in as well.
void lift_to_common_parent(BlockingPage& page, POLY_REGN& region, const POLY_REGN& other) {
  const auto holds_other = [&other](const POLY_BASE* node) {
    const POLY_BASE* above = other.parent;
    while (above && above != node) above = above->parent;
    return above != nullptr;
  };
  POLY_BASE* common = region.parent;
  while (common && !holds_other(common)) common = common->parent;
  if (common && common != region.parent) move_region(page, region, common);
}

std::vector<POLY_REGN*> small_boxed_regions(DLIST<POLY_BASE>& nodes, int resolution) {
  std::vector<POLY_REGN*> found;
  for (POLY_BASE* node : nodes) {
    POLY_REGN* region = as_region(node);
    if (!region || !region->test_flags(RegionFlag::boxed)) continue;
    if (region->box.width() < resolution || region->box.height() < resolution) found.push_back(region);
  }
  return found;
}

}  // namespace

int join_overlapping_regions(BlockingPage& page) {
  int joins = 0;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    POLY_REGN* partner = region->text_hint() == Hint::yes ? nullptr : find_partner(*region, page);
    if (!partner) {
      at.next();
      continue;
    }
    lift_to_common_parent(page, *region, *partner);
    merge_regions(page, *region, partner);
    ++joins;
  }
  return joins;
}

void dissolve_small_marked_regions(BlockingPage& page) {
  const int resolution = page.image.x_resolution();
  const DLIST<POLY_BASE>* searched = nullptr;
  std::vector<POLY_REGN*> candidates;  // of the list searched last, where most texts stand
  for (const POLY_REGN* text : page.text_regions) {
    DLIST<POLY_BASE>& siblings = siblings_of(page, *text);
    if (&siblings != searched) candidates = small_boxed_regions(siblings, resolution);
    searched = &siblings;
    for (POLY_REGN* region : candidates) {
      if (region == text || !text->box.contains(region->box)) continue;
      dissolve_region(page, region);
      searched = nullptr;
    }
  }
}

}  // namespace tevk
