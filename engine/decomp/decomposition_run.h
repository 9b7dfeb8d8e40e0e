#pragma once
// What a decomposition of a page works on.
#include <array>
#include <cstdint>
#include <functional>

#include "engine/decomp/cell_map.h"
#include "engine/model/page_options.h"
#include "host/base/list.h"
#include "host/image/image.h"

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

/// What the stages of one decomposition share.
struct DecompositionRun : DecompositionInput {
  const DLIST<POLY_BASE>* tree = nullptr;
  bool sure_text = false;    // whatever looks like text is text
  bool textual_pdf = false;  // the page's own letters take the place of shape tests
  CellMap pdf_letters{};     // over the whole page: both low bits set where a letter of the PDF lies

  bool finds_rotated_text() const { return (options & page_option::rotated_text) != 0; }
};

}  // namespace tevk
