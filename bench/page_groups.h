#pragma once
// The character groups of a page, as they are before anybody looks at their neighbours.
#include "engine/decomp/groups/group_marking.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

inline tevk::DLIST<tevk::CHAR_GROUP> groups_of(tevk::POLY_REGN& page, const tevk::PIXELS& pixels) {
  tevk::outline_tree_depth(page);
  tevk::find_clumps_in_outline_tree(&page, page.children, pixels, 0);
  tevk::DLIST<tevk::CHAR_GROUP> groups;
  tevk::for_subtree<tevk::POLY_BASE>(page, [&groups](tevk::POLY_BASE& node) {
    if (!node.test_flag(tevk::NodeFlag::clump)) return;
    groups.append_at_end(tevk::group_init_from_outline(tevk::as_chain(&node)));
  });
  return groups;
}
