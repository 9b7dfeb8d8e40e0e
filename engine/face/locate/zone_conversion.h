#pragma once
// Makes OCR zones of the blocks that were found on a page.
#include <cstdint>

#include "host/base/errors.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_REGN;

struct PageBlocks {
  const ISLIST<POLY_REGN>& text_regions;
  const ISLIST<POLY_REGN>& other_regions;
  const Palette* palette = nullptr;  // of their colours; without one these are shades of grey
  uint32_t descriptor = 0;
  uint32_t options = 0;         // page_option bits
  bool text_in_tables = false;  // it gets zones of its own
};

/// Adds a zone for each block of text and for each picture, and sorts the page's zones. Zones of text know their
/// region.
RECERR convert_blocks_to_zones(CPage& page, const PageBlocks& blocks);

}  // namespace tevk
