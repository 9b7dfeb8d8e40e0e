/*
 * Lets a test draw black and white rectangles and turns them into an outline tree. Drawing comes
 * first, then trace(), and at() only after that, since it searches the traced tree.
 */
#pragma once
// Drawn pages for tests, traced into outline trees.
#include <stdexcept>

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {

/// A page of 300 dpi. Draw on `image`, then trace.
class TracedPage {
 public:
  TracedPage(int width, int height) : image(width, height, 1) {}
  ~TracedPage() { delete_poly_list(tree); }

  void ink(int x, int y, int width, int height) { image.SetRect(tagRECT{x, y, x + width, y + height}); }
  void paper(int x, int y, int width, int height) { image.ClearRect(tagRECT{x, y, x + width, y + height}); }
  void frame(int x, int y, int width, int height, int line) {
    ink(x, y, width, height);
    // Clears the whole inside, so a frame has to be drawn before its contents.
    paper(x + line, y + line, width - 2 * line, height - 2 * line);
  }

  POLY_REGN& trace() {
    POLY_REGN& root = make_page_outline(image.x_size(), image.y_size(), tree);
    trace_block_contours(pixels(), tree, false);
    // Depths are set last, when all outlines are in the tree.
    outline_tree_depth(root);
    return root;
  }

  PIXELS pixels() { return PIXELS(&image); }

  /// The outline whose box has this corner.
  POLY_STEP& at(int left, int top) {
    POLY_STEP* found = nullptr;
    for_subtree<POLY_BASE>(*tree.front(), [&](POLY_BASE& node) {
      // If several outlines start at this corner, the last one visited is returned.
      if (node.kind == POLYT_STEP && node.box.top_left() == I2COORD(left, top)) found = as_chain(&node);
    });
    if (!found) throw std::logic_error("no outline starts there");
    return *found;
  }

  CImage image;
  DLIST<POLY_BASE> tree;
};

}  // namespace tevk
