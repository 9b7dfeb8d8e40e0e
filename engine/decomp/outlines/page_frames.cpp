/*
 * Removes large outlines that stand directly in a region and run round text, and hands what is
 * inside them to that region. The least size of such a frame is taken from the text regions first;
 * then a stack of parents is worked off, and the children of each are tested. An outline leaves
 * the groups and rule lines that refer to it before it is deleted. The top nodes of the tree are
 * searched but not dissolved themselves.
 */
#include "engine/decomp/outlines/page_frames.h"

#include <algorithm>
#include <vector>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/decomp/region_edits.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD least_frame_side{90};

struct Size {
  int width;
  int height;
};

/// As large as the smallest text region, within bounds.
Size least_frame_size(const PageRegions& regions) {
  // The page's size is the upper bound to start from. The lower bounds win over it: a text region
  // 120 wide still gives a least width of 180.
  const I2BOX& page = regions.tree.front()->box;
  Size least{page.width(), page.height()};
  for (const POLY_REGN* region : regions.text_regions) {
    least.width = std::max(2 * least_frame_side, std::min(region->box.width(), least.width));
    least.height = std::max<int>(least_frame_side, std::min(region->box.height(), least.height));
  }
  return least;
}

/// Takes an outline out of the groups and rule lines of the regions around it.
void leave_records(const POLY_STEP& outline) {
  for (POLY_BASE* above = outline.parent; above; above = above->parent) {
    POLY_REGN* region = as_region(above);
    if (!region) continue;
    if (outline.test_flag(NodeFlag::line_part)) {
      for (CLUMP* rule : region->rule_lines) rule->members.remove(&outline);
    }
    for (CHAR_GROUP* group : region->groups) {
      if (!group->outlines.remove(&outline)) continue;
      if (group->outlines.empty()) {
        region->groups.remove(group);
        group_free(group);
      }
      // Leaving the loop here also keeps it from stepping on from a group that was just removed
      // and freed.
      break;
    }
  }
}

}  // namespace

void dissolve_page_frames(PageRegions regions) {
  if (regions.tree.empty() || regions.text_regions.empty()) return;
  const Size least = least_frame_size(regions);
  auto is_page_frame = [&](const POLY_BASE& node) {
    // The kind of the parent comes before `runs_round_text`, which reads the parent's region type
    // without a check.
    return node.kind == POLYT_STEP && node.parent->kind == POLYT_REGN && node.box.width() >= least.width &&
           node.box.height() >= least.height && runs_round_text(node, regions.text_regions, regions.tree.front()->box);
  };
  std::vector<POLY_BASE*> open;
  for (POLY_BASE* top : regions.tree) open.push_back(top);
  while (!open.empty()) {
    POLY_BASE& parent = *open.back();
    open.pop_back();
    DLIST_ITERATOR<POLY_BASE> at(parent.children);
    at.begin();
    while (POLY_BASE* node = *at) {
      if (is_page_frame(*node)) {
        // This needs the parent links of the outline, so it comes before the removal.
        leave_records(static_cast<POLY_STEP&>(*node));
        parent.adopt_children(node->children);  // the walk comes to them at the end of the list
        delete_poly(at.remove());
      } else {
        if (!node->children.empty()) open.push_back(node);
        at.next();
      }
    }
  }
}

}  // namespace tevk
