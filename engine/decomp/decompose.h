#pragma once
// Page decomposition: from a page image to a tree of outlines whose top nodes are regions with their character groups.
#include <array>
#include <cstdint>
#include <functional>

#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class PIXELS;
class POLY_BASE;
class POLY_REGN;
struct SEGMENT_LINE;

struct DecompositionInput {
  const PIXELS* image = nullptr;  // 1 bit a pixel; colour or grey on the colour path

  const PIXELS* hints = nullptr;  // a label a pixel, in a smaller scale; says where text and pictures lie
  int hint_scale = kCellSize;     // page pixels to a pixel of it
  CellMap separators{};           // over the whole page, may be empty

  CLASSIFIER_SLOT* slot = nullptr;                             // without one, shapes alone decide
  std::array<DLIST<SEGMENT_LINE>, 4>* unused_lines = nullptr;  // gets the edges that made no rule, by direction
  uint32_t options = 0;                                        // page_option bits

  bool tag_small_outlines = false;  // for dot-matrix print
  bool colour_path = false;
  bool force_sure_text = false;
  bool tree_given = false;  // nothing is traced, and no rules are separated

  /// When set, it gets the box of each character group, and whether that is vertical text, until it answers false;
  /// no maps are made then.
  std::function<bool(const I2BOX& box, bool vertical)> on_clump{};
};

/// What it works on and leaves behind; the lists hold regions of the tree.
struct PageRegions {
  DLIST<POLY_BASE>& tree;  // empty: the image is traced under a new page root
  ISLIST<POLY_REGN>& text_regions;
  ISLIST<POLY_REGN>& other_regions;
};

/// Builds the page's regions. A cancelled run leaves the lists empty.
void decomp_image_entry(const DecompositionInput& input, PageRegions regions);

}  // namespace tevk
