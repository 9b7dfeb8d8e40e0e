/*
 * Redraws a graphic's outline round the boxes of its text lines. A call ends in one of three ways:
 * a tiny graphic leaves the list as noise, one that falls apart leaves it in favour of its pieces,
 * and one that holds together gets a simplified outline and a line for each band. In all three the
 * iterator has already moved past the graphic, so the caller must not step on itself.
 */
#include "engine/regions/graphics/graphic_polygons.h"

#include <memory>
#include <string>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/outline_consolidation.h"
#include "engine/run/stage.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kLeastArea = 150;  // smaller graphics are noise
INT_THRESHOLD polygon_show_box_union{0};

std::vector<I2BOX> line_boxes(const POLY_REGN& region) {
  std::vector<I2BOX> boxes;
  for (const TEXT_LINE* line : region.text_lines) boxes.push_back(line->box);
  return boxes;
}

void show_union(const POLY_REGN& graphic, const std::vector<I2BOX>& boxes, const DLIST<POLY_BASE>& pieces) {
  constexpr int kOutlinePen = pen::gold, kBoxPen = pen::cyan;
  if (!polygon_show_box_union) return;
  const auto window = MANWIN::create_window("box", {0, 0, 2501, 3301});
  if (!window) return;
  draw_poly(graphic, window.get(), kOutlinePen);
  window->pen_color(kBoxPen);
  for (const I2BOX& box : boxes) window->rectangle(box.left, box.top, box.right, box.bottom);
  for (const POLY_BASE* piece : pieces) draw_poly(*piece, window.get(), kOutlinePen);
  window->update();
}

/// The pieces that the lines' boxes cover together; none when they hang together, and the outline goes round them.
DLIST<POLY_BASE> outline_line_boxes(POLY_REGN& graphic) {
  const std::vector<I2BOX> boxes = line_boxes(graphic);
  if (boxes.empty()) return {};
  // The boxes are copied out by now, since the lines they come from go here.
  drop_all_lines(graphic);
  DLIST<POLY_BASE> pieces = boxes_to_union_outline(boxes);
  for (POLY_BASE* piece : pieces) delete_poly_list(piece->children);
  show_union(graphic, boxes, pieces);
  if (pieces.size() == 1) {
    // A single piece is popped, which leaves the list empty as the sign of a whole graphic. Its
    // steps go into the graphic, and the piece itself is freed.
    const std::unique_ptr<POLY_BASE> whole(pieces.pop_front());
    graphic.copy_steps(static_cast<POLY_VECT&>(*whole));
  }
  return pieces;
}

void add_pieces(BlockingPage& page, const POLY_REGN& graphic, DLIST<POLY_BASE>& pieces) {
  while (POLY_REGN* piece = as_region(pieces.pop_front())) {
    piece->region_type = graphic.region_type;
    piece->parent = graphic.parent;
    page.other_regions.append_at_end(piece);
    siblings_of(page, graphic).append_at_end(piece);
  }
}

/// Gives the region a line for each band of its outline.
void make_band_lines(POLY_REGN& region) {
  drop_all_lines(region);
  for (const I2BOX& band : region.to_boxes()) add_plain_line(region, band);
  const std::string place = std::to_string(region.box.left) + ',' + std::to_string(region.box.top);
  notify_stage_change(4, "consolidate-1", place.c_str(), StageStop::tt);
}

}  // namespace

void make_graphic_polygon(BlockingPage& page, ISLIST_ITERATOR<POLY_REGN>& at) {
  POLY_REGN& graphic = **at;
  if (graphic.area < kLeastArea) {
    // `graphic` refers to the region and not to the iterator's place, so it can still be changed
    // after it has left the list.
    at.remove();
    graphic.region_type = NOISE_REGN;
    return;
  }
  DLIST<POLY_BASE> pieces = outline_line_boxes(graphic);
  if (!pieces.empty()) {
    at.remove();
    add_pieces(page, graphic, pieces);
    // The type changes only now: the pieces have copied the old one, and earlier they would have
    // become containers too.
    graphic.region_type = CONT_REGN;
    return;
  }
  graphic.simplify();
  consolidate_outline(graphic, page);
  make_band_lines(graphic);
  at.next();
}

}  // namespace tevk
