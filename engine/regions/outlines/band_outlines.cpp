/*
 * Unites the boxes of a region's lines into outline pieces, gives the region the steps of the
 * first and makes siblings in the tree from the rest. All text lines stay with the region, so the
 * siblings have an outline but no lines. When there are several pieces, a debug window can show
 * them before they are handed out.
 */
#include "engine/regions/outlines/band_outlines.h"

#include <array>

#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/line_cutting.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

INT_THRESHOLD polygon_show_unconnected{0};

void show_pieces(const DLIST<POLY_BASE>& pieces) {
  constexpr std::array kPens = {pen::red,  pen::gold, pen::cyan,  pen::magenta,
                                pen::blue, pen::wine, pen::green, pen::olive};
  if (!polygon_show_unconnected) return;
  const auto window = MANWIN::create_window("not connected block", {0, 0, 2501, 3301});
  if (!window) return;
  std::size_t number = 0;
  // The pens repeat after eight pieces, so the ninth is red again.
  for (const POLY_BASE* piece : pieces) draw_poly(*piece, window.get(), kPens[number++ % kPens.size()]);
  window->update();
}

}  // namespace

std::vector<POLY_REGN*> outline_from_lines(POLY_REGN& region) {
  region.text_lines.sort(compare_lines);
  std::vector<I2BOX> boxes;
  for (const TEXT_LINE* line : region.text_lines) boxes.push_back(line->box);
  DLIST<POLY_BASE> pieces = boxes_to_union_outline(boxes);
  // Without a piece the region keeps its outline, and only the order of its lines has changed.
  if (pieces.empty()) return {};
  if (pieces.size() > 1) show_pieces(pieces);

  POLY_REGN* first = as_region(pieces.pop_front());
  region.copy_steps(*first);
  delete_poly(first);
  std::vector<POLY_REGN*> others;
  // From the second piece on, region.parent must not be null.
  while (POLY_REGN* piece = as_region(pieces.pop_front())) {
    delete_poly_list(piece->children);
    piece->region_type = region.region_type;
    piece->parent = region.parent;
    region.parent->children.insert_at_front(piece);
    piece->set_flags(RegionFlag::changed, true);
    others.push_back(piece);
  }
  if (!others.empty()) region.set_flags(RegionFlag::changed, true);
  return others;
}

}  // namespace tevk
