#pragma once
#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/outline_node.h"
#include "host/image/image.h"

namespace tevk {

/// What a colour image comes from.
struct ColourOrigin {
  bool is_textual_pdf = false;
  bool has_palette = false;  // drawn in few colours, not scanned
};

/// The areas of one colour in an indexed image, each below the one around it, as polygons that are coloured by their
/// index. The first stands for the whole image.
/// Rectangles take back their marks in an image of edges, if there is one.
OwnedNodes find_colour_areas(const CImage& indexed, const RgbPalette& palette, ColourOrigin origin, CImage* edges);

}  // namespace tevk
