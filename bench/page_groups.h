#pragma once
// The character groups of a page, as they are before anybody looks at their neighbours.
#include "engine/decomp/groups/group_marking.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_records.h"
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

/// A page whose ink was traced, with its groups, for as long as they are measured.
struct TracedPage {
  explicit TracedPage(const tevk::PIXELS& pixels)
      : root(tevk::make_page_outline(pixels.x_size(), pixels.y_size(), tree)) {
    tevk::trace_block_contours(pixels, tree, false);
    groups = groups_of(root, pixels);
  }
  ~TracedPage() {
    tevk::group_list_clear(groups);
    tevk::delete_poly_list(tree);
  }
  TracedPage(const TracedPage&) = delete;
  TracedPage& operator=(const TracedPage&) = delete;

  tevk::PageRecords records;
  tevk::PageInWork in_work{records};
  tevk::DLIST<tevk::POLY_BASE> tree;
  tevk::POLY_REGN& root;
  tevk::DLIST<tevk::CHAR_GROUP> groups;
};
