/*
 * Draws groups and outline trees in debug windows, and writes a tree or its totals out as text.
 * Each view opens a window, passes outlines to draw_poly with a pen picked from their flags, kind
 * or shape bits, and updates the window once after the last outline. A window that can't be had
 * just ends that view. Some views and the text dump also depend on imf_MRC_savelayers, the totals
 * on the debug log. The trees and groups are only read.
 */
#include "engine/decomp/decomposition_views.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/model/files/tree_text.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/run/debug_log.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

std::unique_ptr<MANWIN> open_window(std::string_view caption, I2COORD size) {
  return MANWIN::create_window(caption, {0, 0, size.x + 1.0f, size.y + 1.0f});
}

int pen_of(const CHAR_GROUP& group) {
  // Vertical text is tested first, so a vertical group that is also undecided still gets pen 3.
  if (group.flags.has(GroupFlag::vertical_text)) return 3;
  return group.flags.has(GroupFlag::undecided) ? 7 : 6;
}

int pen_of(const POLY_BASE& node) {
  // Regions return here, so the clump and line flags never affect their pen.
  if (const POLY_REGN* region = as_region(&node)) return region->region_type == TEXT_REGN ? 17 : 5;
  const POLY_BASE* outer = as_chain(node.parent);
  // The parent's clump flag goes before the node's own: a clump directly inside another gets 7,
  // not 6. Without a chain as parent, only the node's own flags count.
  if (outer && outer->test_flag(NodeFlag::clump)) return 7;
  if (node.test_flag(NodeFlag::clump)) return 6;
  if (outer && outer->test_flag(NodeFlag::line_part)) return 3;
  return node.test_flag(NodeFlag::line_part) ? 8 : 4;
}

void draw_outline_subtree(MANWIN& window, const POLY_BASE& top) {
  for_subtree(top, [&window](const POLY_BASE& node) {
    draw_poly(node, &window, node.kind == POLYT_STEP ? pen::red : pen::olive);
  });
}

}  // namespace

// Unlike the views of whole trees over an image, this one doesn't ask imf_MRC_savelayers.
void show_groups(const DLIST<CHAR_GROUP>& groups, const PIXELS& image) {
  const auto window = MANWIN::create_over(image, "clumps");
  if (!window) return;
  for (const CHAR_GROUP* group : groups) {
    for (const POLY_STEP* outline : group->outlines) draw_poly(*outline, window.get(), pen_of(*group));
  }
  window->update();
}

// Updating the window is left to the caller, which may draw many nodes first.
void draw_node_by_shape(MANWIN& window, const POLY_BASE& node) {
  struct ShapePen {
    int bit;
    int pen;
  };
  // The order is the priority, as the search stops at the first bit that is set: a node with bits
  // 5 and 1 is drawn red. Cyan means that none of the four is set.
  constexpr ShapePen kPens[] = {{5, pen::red}, {3, pen::olive}, {1, pen::gold}, {0, pen::wine}};
  const auto* known =
      std::ranges::find_if(kPens, [&node](const ShapePen& p) { return node.shape_field(p.bit, 1) != 0; });
  draw_poly(node, &window, known == std::end(kPens) ? pen::cyan : known->pen);
}

void show_traced_outlines(const PIXELS& image, std::string_view caption, const DLIST<POLY_BASE>& tree) {
  if (!imf_MRC_savelayers) return;
  const auto window = MANWIN::create_over(image, caption);
  if (!window) return;
  for (const POLY_BASE* top : tree) draw_outline_subtree(*window, *top);
  window->update();
}

void show_map_outlines(const DLIST<POLY_BASE>& tree, I2COORD map_size) {
  if (const auto window = open_window("After copy", map_size)) {
    for (const POLY_BASE* root : tree) {
      for_subtree(*root, [&window](const POLY_BASE& node) { draw_node_by_shape(*window, node); });
    }
    window->update();
  }
  // The second window shows just the direct children of the first root, so the tree must have at
  // least one root when this window opens.
  if (const auto window = open_window("After copy elso szint", map_size)) {
    for (const POLY_BASE* node : tree.front()->children) draw_node_by_shape(*window, *node);
    window->update();
  }
}

void show_clumps_window(const DLIST<POLY_BASE>& tree, const PIXELS& image) {
  if (!imf_MRC_savelayers) return;
  const auto window = MANWIN::create_over(image, "clumps");
  if (!window) return;
  for (const POLY_BASE* root : tree) {
    for_subtree(*root, [&window](const POLY_BASE& node) { draw_poly(node, window.get(), pen_of(node)); });
  }
  window->update();
}

void dump_outlines(const DLIST<POLY_BASE>& tree, const char* file_name) {
  // The test for an empty tree must come before front() below. Only the first root is written.
  if (!imf_MRC_savelayers || tree.empty()) return;
  if (const auto path = debug_file(file_name)) write_outline_tree_text(*path, *tree.front());
}

void log_outline_counts(const DLIST<POLY_BASE>& tree) {
  if (!debug_log_is_on()) return;
  int64_t area = 0;
  int holes = 0, nodes = 0, steps = 0, leaves = 0, parents = 0;
  for (const POLY_BASE* root : tree) {
    for_subtree(*root, [&](const POLY_BASE& node) {
      area += node.area;
      holes += node.test_flag(NodeFlag::hole);
      ++nodes;
      steps += node.step_count;
      // Each visited node counts as either a leaf or a parent, so the two add up to the nodes:
      // three nodes, two of them childless, give 2 leaves and 1 parent.
      ++(node.children.empty() ? leaves : parents);
    });
  }
  // These totals outlive the call; with the log off, the early return leaves their former values
  // in place.
  _Info_total_area = static_cast<int>(area);
  _Info_total_inverse = holes;
  _Info_total_nodes = nodes;
  _Info_total_steps = steps;
  _Info_total_leaves = leaves;
  _Info_total_parents = parents;
  debug_log_line(
      "Tree count:total_area=%d, total_inverse=%d, total_nodes=%d, total_steps=%d, total_leaves=%d, "
      "total_parents=%d\n",
      static_cast<int>(area), holes, nodes, steps, leaves, parents);
}

}  // namespace tevk
