#pragma once
// Areas of one colour on a colour page.
#include <cstdint>
#include <vector>

#include "engine/model/outlines/outline_node.h"
#include "host/image/image.h"

namespace tevk {

class CPage;

struct ColourRegions {
  OwnedNodes outlines;  // coloured by their index in the palette; the first stands for the whole page
  Palette palette{};
  std::vector<uint8_t> edge_map;  // where the colour changes, a byte to a cell of 8 x 8 pixels; may be empty
};

/// A page's colours with as few pixels as finding areas takes.
struct ReducedColours {
  CImage image;       // empty when the page has none
  I2COORD page_size;  // of its bilevel image, on which the regions lie
  bool is_textual_pdf = false;
  bool wants_edges = false;
  std::vector<tagRECT> zones;  // known before: colours in them don't matter
};
ReducedColours reduce_colours(const CPage& page);

/// May run beside the rest of zone location.
ColourRegions color_decomp_image(const ReducedColours& colours);

}  // namespace tevk
