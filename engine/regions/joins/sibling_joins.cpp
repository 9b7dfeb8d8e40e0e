// Joins the only regions in a container when they are the parts of a row or a column.
#include "engine/regions/joins/sibling_joins.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "host/image/image.h"

namespace tevk {
namespace {

bool is_single_line(const POLY_REGN& region) {
  return region.text_hint() != Hint::yes && region.text_lines.size() == 1;
}

/// Whether the region and all others in its container are lines of one row, with this one on the left.
bool starts_row(const POLY_REGN& region) {
  constexpr std::size_t kMostParts = 4;
  if (!region.parent || !is_single_line(region)) return false;
  DLIST<POLY_BASE>& siblings = region.parent->children;
  if (siblings.size() < 2 || siblings.size() > kMostParts) return false;
  for (const POLY_BASE* node : siblings) {
    const POLY_REGN* other = as_region(node);
    if (other == &region) continue;
    if (!other || other->region_type != TEXT_REGN || !is_single_line(*other)) return false;
    if (other->box.left <= region.box.left || other->box.v_overlap(region.box) < 0) return false;
  }

  siblings.sort([](const POLY_BASE* a, const POLY_BASE* b) { return a->box.left - b->box.left; });
  for (const POLY_BASE* node = &region; const POLY_BASE* next = siblings.next_of(node); node = next) {
    if (node->box.right + 2 * region.box.height() < next->box.left) return false;
  }
  return true;
}

/// The texts in a box from top to bottom; empty when they aren't one column.
std::vector<POLY_REGN*> stacked_texts(const POLY_REGN& box) {
  std::vector<POLY_REGN*> texts;
  for (POLY_BASE* node : box.children) {
    POLY_REGN* region = as_region(node);
    if (!region) continue;
    if (region->region_type != TEXT_REGN || region->text_hint() == Hint::yes) return {};
    texts.push_back(region);
  }
  std::ranges::stable_sort(texts, {}, [](const POLY_REGN* region) { return region->box.top; });
  for (std::size_t i = 1; i < texts.size(); ++i) {
    const POLY_REGN &upper = *texts[i - 1], &lower = *texts[i];
    const int gap = lower.box.top - upper.box.bottom;
    if (gap < 0 || gap > upper.x_height + lower.x_height) return {};
  }
  return texts;
}

}  // namespace

int join_single_line_regions(BlockingPage& page) {
  int joins = 0;
  for (POLY_REGN* region : page.text_regions) {
    if (!starts_row(*region)) continue;
    while (POLY_BASE* next = region->parent->children.next_of(region)) {
      merge_regions(page, *region, as_region(next));
      ++joins;
    }
  }
  return joins;
}

void join_box_contents(BlockingPage& page) {
  const int small = 2 * page.image.x_resolution();
  for (const POLY_REGN* box : page.other_regions) {
    if (box->region_type != BOX_REGN || box->box.width() >= small || box->box.height() >= small) continue;
    const std::vector<POLY_REGN*> texts = stacked_texts(*box);
    for (std::size_t i = 1; i < texts.size(); ++i) merge_regions(page, *texts.front(), texts[i]);
  }
}

}  // namespace tevk
