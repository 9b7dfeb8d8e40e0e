/*
 * Distributes removed lines and their outlines over the tree of nodes, climbing from the innermost
 * node through its parents. A region takes the lines that lie in it, so the smallest enclosing one
 * gets them first; there they are dropped, joined to a rule line already present, or added as new
 * ones. Outlines are placed separately, by a point in their interior, and can go to nodes that
 * aren't regions.
 */
#include "engine/lines/line_handover.h"

#include <memory>

#include "engine/lines/line_connections.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kBoxShrink = 2;  // pixels that a line may reach over a region's side

bool holds_line(const POLY_REGN& region, const CLUMP& line) {
  I2BOX box = line.box;
  box.outset(-kBoxShrink, -kBoxShrink);
  if (region.contains_point(box.top_left()) && region.contains_point(box.bottom_right())) return true;
  // For cells and tables the bounding box is enough, even where the region's own outline leaves a
  // corner out.
  const bool by_box = region.region_type == CELL_REGN || region.region_type == CONT_TABLE_REGN;
  return by_box && region.box.contains(box.top_left()) && region.box.contains(box.bottom_right());
}

/// The page without the band at its border, where scanners leave lines.
I2BOX inner_page(const PIXELS& image) {
  I2BOX box(0, 0, image.x_size(), image.y_size());
  // An eighth of an inch on each side, in whole pixels: 300 dots per inch give 37. A very small
  // image may leave nothing, which `give_lines` checks for before it drops a line.
  box.outset(-(image.x_resolution() / 8), -(image.y_resolution() / 8));
  return box;
}

void give_lines(const PIXELS& image, Flags<RemovalMode> mode, POLY_REGN& region, DLIST<CLUMP>& lines) {
  const CPage* page = image.get_cpage();
  const bool textual_pdf = page && page->isTextualPdf();
  const I2BOX inner = inner_page(image);
  const auto lies_in_region = [&region](const CLUMP& line) { return holds_line(region, line); };
  take_matching(lines, lies_in_region, [&](CLUMP* line) {
    // Owns the line from here on, so both early returns delete it: one drops it at the border, the
    // other leaves only an emptied shell after the join.
    std::unique_ptr<CLUMP> taken(line);
    if (!textual_pdf) {
      const bool in_border = !mode.has(RemovalMode::no_text_tests) && !inner.is_empty() && !inner.touches(line->box);
      if (in_border || connect_line_clumps(*line, region.rule_lines)) return;
    }
    region.rule_lines.append_at_end(taken.release());
  });
}

/// Whether the outline of a line lies in a node.
bool holds_outline(const POLY_BASE& node, POLY_BASE& outline) {
  const I2COORD point = outline.interior_point();
  if (node.test_point(point) != 0) return true;
  const POLY_REGN* region = as_region(&node);
  // The outline of a box's own frame can lie right at the box's side, so parts of lines get one
  // pixel of room there.
  if (!region || region->region_type != BOX_REGN || !outline.test_flag(NodeFlag::line_part)) return false;
  I2BOX box = region->box;
  box.outset(1, 1);
  return box.contains(point);
}

void give_outlines(POLY_BASE& node, DLIST<POLY_BASE>& outlines) {
  const auto lies_in_node = [&node](POLY_BASE& outline) { return holds_outline(node, outline); };
  take_matching(outlines, lies_in_node, [&node](POLY_BASE* outline) { node.add_child(outline); });
}

}  // namespace

void hand_over_lines(const PIXELS& image, POLY_BASE* innermost, Flags<RemovalMode> mode, RemovedLines& removed) {
  // The climb ends as soon as no clumps are left; outlines without a node by then stay in
  // `removed.lines`.
  for (POLY_BASE* node = innermost; node && !removed.clumps.empty(); node = node->parent) {
    if (POLY_REGN* region = as_region(node)) give_lines(image, mode, *region, removed.clumps);
    give_outlines(*node, removed.lines);
  }
}

}  // namespace tevk
