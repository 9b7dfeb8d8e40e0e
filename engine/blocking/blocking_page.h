#pragma once
#include <cstdint>

#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CLASSIFIER_SLOT;
class POLY_BASE;
class POLY_REGN;
struct TEXT_SIZE;

/// What the stages of blocking share.
struct BlockingPage {
  const PIXELS& image;
  CLASSIFIER_SLOT* slot = nullptr;  // classifies pieces that are cut or joined; may be null

  DLIST<POLY_BASE>& tree;
  ISLIST<POLY_REGN>& text_regions;
  ISLIST<POLY_REGN>& other_regions;
  DLIST<TEXT_SIZE>& text_sizes;
  DLIST<POLY_BASE>& margins;  // gets the regions of columns and page margins

  const Palette* palette = nullptr;  // of the regions' colours; may be null

  uint32_t options = 0;  // page_option bits
  bool textual_pdf = false;
  bool sure_text = false;
  bool pdf_parse = false;  // the page's parse as a PDF runs it: regions keep their order, and graphics their parts
  int max_line_count = 0;  // of a block; 0: no limit

  bool turned = false;  // the page was turned by a quarter for its vertical text
  float skew = 0;       // slope of the lines, once they are found
};

}  // namespace tevk
