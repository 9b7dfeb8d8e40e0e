#pragma once
// Regions of one colour on a colour page.
#include <cstdint>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {

class CPage;

struct ColourRegions {
  OwnedNodes outlines;  // coloured by their index in the palette
  Palette palette{};
  std::vector<uint8_t> edge_map;  // where the colour changes, a byte to a cell of 8 x 8 pixels; may be empty
};

/// May run beside the rest of zone location. `page_image` is the 1-bit image whose coordinates the regions get.
ColourRegions color_decomp_image(const PIXELS& colour_image, const PIXELS& page_image);

/// Hangs boxes around the letters of a PDF page into the tree.
void new_outlines_from_pdf_letters(CPage& page, DLIST<POLY_BASE>& tree, const ColourRegions& colours);

/// Gives the tree's regions their colours, and adds the coloured areas that have none yet.
void combine_parser_outlines(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& other_regions, ColourRegions& colours,
                             bool textual_pdf);

}  // namespace tevk
