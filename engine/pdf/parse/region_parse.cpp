/*
 * Turns the outline tree of a PDF page into regions by a fixed sequence of passes that all edit
 * the one tree in place. Boxes and frames are settled first, then plain nested outlines are
 * cleared away, then text and graphics come in, and only after that are boxes and tables retyped
 * and graphics joined, as these steps go by what the regions hold. Between the passes a cancelled
 * run can end and the stage is reported.
 */
#include "engine/pdf/parse/region_parse.h"

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/params/pdf.h"
#include "engine/pdf/parse/box_regions.h"
#include "engine/pdf/parse/graphic_joining.h"
#include "engine/pdf/parse/graphic_overlaps.h"
#include "engine/pdf/parse/outline_regions.h"
#include "engine/pdf/parse/region_retyping.h"
#include "engine/pdf/parse/text_and_graphics.h"
#include "engine/pdf/parse/zone_borders.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// A cancelled run ends here.
void announce(const char* finished, const char* next) {
  // Comes before the notice, so that a cancelled run reports no further stage.
  end_if_cancelled();
  notify_stage_change(2, finished, next, StageStop::tt);
}

/// Below an outline only regions stay, and outlines that belong to rule lines; what others hold moves up.
void remove_nested(DLIST<POLY_BASE>& tree, int bits_per_pixel) {
  // An explicit stack takes the place of recursion, so deeply nested outlines cost no call stack.
  // `open` holds the nodes still to visit, `parent` the kept node that they go below, null for
  // roots.
  struct Level {
    DLIST<POLY_BASE> open;
    POLY_BASE* parent;
  };
  DLIST<POLY_BASE> kept;
  std::vector<Level> levels;
  levels.push_back({std::move(tree), nullptr});
  while (!levels.empty()) {
    POLY_BASE* const node = levels.back().open.pop_front();
    POLY_BASE* const parent = levels.back().parent;
    if (!node) {
      levels.pop_back();
      continue;
    }
    // The children are taken off before the node is deleted or appended; each of them is then
    // judged by itself.
    DLIST<POLY_BASE> contents(std::move(node->children));
    const bool is_region = node->kind == POLYT_REGN || (parent && parent->kind == POLYT_REGN);
    if (parent && !is_region && !node->test_flag(NodeFlag::line_part)) {
      delete_poly(node);
      // Pushed with the same parent, the contents are handled before the node's remaining siblings
      // and so take its place in the order. If outline A holds plain outline B and B holds region
      // C, B goes and C ends up directly below A.
      levels.push_back({std::move(contents), parent});
      continue;
    }
    (parent ? parent->children : kept).append_at_end(node);
    node->parent = parent;
    if (bits_per_pixel == 1 && node->kind == POLYT_STEP) node->set_color(colour_of(*node, bits_per_pixel));
    levels.push_back({std::move(contents), node});
  }
  tree.splice_front(kept);
}

}  // namespace

void pdf_parse(DLIST<POLY_BASE>& tree, const PIXELS& image, CLASSIFIER_SLOT* slot, int page_colour) {
  if (pparse_PDF_displayimg) {
    if (const auto window = MANWIN::create_over(image, "page_image")) window->update();
  }
  CPage* const page = image.get_cpage();
  // Without a page the tree stays as it came.
  if (!page) return;

  find_box_regions(tree, image);
  dissolve_box_frames(tree, image);
  dissolve_zone_outlines(tree, image, page_colour);
  announce("", "remove_nested");
  // Has to follow the search for boxes and frames: afterwards only regions, their direct children
  // and line parts are left below a root.
  remove_nested(tree, image.bits_per_pixel());
  for (POLY_BASE* root : tree) outline_tree_depth(*root);

  announce("remove_nested", "make t & g");
  make_text_and_graphics(tree, slot, image);
  announce("make t & g", "retype_cells");
  retype_cells(tree, *page);
  announce("retype_cells", "retype_reg");
  retype_boxes_by_content(tree, *page);
  announce("retype_reg1", "retype_reg2");
  group_small_boxes(tree, *page);
  announce("retype_reg1", "retype_reg3");
  thin_out_zones(*page);

  announce("retype...", "join_graphics");
  join_graphics(tree);
  attach_lines_to_graphics(tree);
  announce("join_graphics", "overlapping_graphics");
  merge_overlapping_graphics(tree);
  absorb_nested_graphics(tree);
  announce("overlapping_graphics", "text_in_poly");
  lift_regions_out_of_outlines(tree);
  retype_rows_of_signs(tree);
  announce("text_in_poly", "graphics_in_text");
  drop_small_graphics(tree, image.x_resolution());
  announce("join_graphics", "end pdf_parse");
}

}  // namespace tevk
