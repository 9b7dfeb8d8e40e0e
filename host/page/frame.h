#pragma once
// Frames of a page and cells of its tables.
#include <array>
#include <cstdint>

#include "host/base/geometry.h"
#include "host/page/colour_word.h"

namespace tevk {

/// Order of everything that a frame has once for each side.
enum Side { kLeft, kTop, kRight, kBottom };

enum class SideStyle : uint32_t { None, Single, Double };

struct CELL_INFO {
  tagRECT rect;       // a frame: on the page; a cell: relative to its zone
  uint32_t type = 0;  // of a cell: ZONETYPE
  Colour colour = kUndefinedColour;
  std::array<Colour, 4> side_colours = {kUndefinedColour, kUndefinedColour, kUndefinedColour, kUndefinedColour};
  std::array<SideStyle, 4> side_styles = {};
  std::array<uint8_t, 4> side_widths = {};  // pixels
  int32_t parent = 0;                       // index of the frame around it
  uint32_t flags = 0;
};
static_assert(sizeof(CELL_INFO) == 68);

}  // namespace tevk
