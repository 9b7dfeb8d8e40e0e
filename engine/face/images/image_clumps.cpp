/*
 * Works on the outlines of objects in a bilevel image, either to report their boxes or to erase
 * those cut by a rectangle. segment_image_clumps decomposes a copy of the area and hands each box
 * to a callback. remove_incomplete_objects traces outlines, flags the cut ones as line_part,
 * redraws the rest and copies the rectangle back.
 */
#include "engine/face/images/image_clumps.h"

#include <algorithm>

#include "engine/face/locate/decompose.h"
#include "engine/face/viewer/show_page.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

int largest_side(const DLIST<POLY_BASE>& outlines) {
  int side = 0;
  for (const POLY_BASE* outline : outlines) side = std::max({side, outline->box.width(), outline->box.height()});
  return side;
}

/// Marks what isn't to be drawn.
void mark_incomplete_outlines(DLIST<POLY_BASE>& tree, const I2BOX& inside, uint32_t largest_hole) {
  // Only outlines with an area of at least 1 are tested. One hole above the limit keeps all holes
  // of that object unmarked; with a limit of 10, a largest side of 10 still marks them, 11
  // doesn't.
  for (POLY_BASE* top : tree) {
    for_subtree(*top, [&](POLY_BASE& node) {
      if (node.kind != POLYT_STEP || node.area < 1 || inside.contains(node.box)) return;
      node.set_flag(NodeFlag::line_part, true);
      if (static_cast<uint32_t>(largest_side(node.children)) > largest_hole) return;
      for (POLY_BASE* hole : node.children) hole->set_flag(NodeFlag::line_part, true);
    });
  }
}

}  // namespace

RECERR segment_image_clumps(const CImage& image, const std::optional<tagRECT>& area,
                            const std::function<bool(const tagRECT&, bool)>& clump) {
  if (image.bits_per_pixel() != 1) return kErrWrongDepth;
  CImage part = GetImageArea(image, area);
  if (part.is_empty()) return 0;
  const PIXELS pixels(&part);
  OwnedNodes tree = make_text_page(part.x_size(), part.y_size());
  ISLIST<POLY_REGN> text_regions, other_regions;
  DecompositionInput input{.image = &pixels, .options = page_option::rotated_text};
  // The flag lives in the closure, so after the first false the callback isn't called again,
  // however often the decomposition asks.
  input.on_clump = [&clump, goes_on = true](const I2BOX& box, bool vertical) mutable {
    goes_on = goes_on && clump(to_rect(box), vertical);  // it is asked anew for each region
    return goes_on;
  };
  set_show_page(nullptr);
  decomp_image_entry(input, {tree, text_regions, other_regions});
  set_show_page(image.GetParentPage());
  text_regions.shallow_clear();
  other_regions.shallow_clear();
  return run_is_cancelled() ? kErrCoreStopped : 0;
}

RECERR remove_incomplete_objects(CImage& image, const tagRECT& rect, uint32_t largest_hole) {
  if (image.bits_per_pixel() != 1) return _kRecSetError(kErrWrongDepth, "Vorna", __LINE__);
  if (rect.is_empty() || image.clip(rect) != rect) return kErrZoneLayout;
  OwnedNodes tree;
  I2BOX inside = to_box(rect);
  make_region_outline(inside, tree);
  trace_block_contours(PIXELS(&image), tree, false);
  if (run_is_cancelled()) return kErrCoreStopped;
  // Shrunk only after the region outline was made from the full box. An object that touches the
  // border now reaches outside and counts as cut.
  inside.outset(-1, -1);
  mark_incomplete_outlines(tree, inside, largest_hole);
  const CImage whole =
      ink_of_chains(tree, image, [](const POLY_BASE& node) { return !node.test_flag(NodeFlag::line_part); });
  image.CopyRect({rect.left, rect.top}, whole, rect);
  return 0;
}

}  // namespace tevk
