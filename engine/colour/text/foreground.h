#pragma once
// What the steps share that find the colours of a page's text.
#include <vector>

#include "engine/colour/colour_distance.h"
#include "host/base/geometry.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {

/// The letters of a word, or a table cell: then its ink is the cell's ground.
struct FG_RUN {
  tagRECT box;
  int first = 0;  // letter, or cell
  int count = 0;
  RGB8 ink{};
  RGB8 paper{255, 255, 255};
  bool is_inverse = false;     // light on dark
  bool has_plain_ink = false;  // nearly all of it has one colour
};

/// A page with the colours of its text zones.
struct CForeground {
  CPage& page;
  const CImage& ink;                   // letters lie on it
  const CImage& colours;               // 24 bits a pixel; may be smaller
  bool is_scan;                        // its edges are blurred; pages with PDF information are drawn
  std::vector<tagRECT> image_letters;  // boxes of pictures in the text
};

/// Scans have no white paper.
constexpr bool is_white_ground(RGB8 colour) {
  constexpr int kLightest = 225, kMostChroma = 20;
  return std::min({colour.red, colour.green, colour.blue}) >= kLightest && colour_chroma(colour) <= kMostChroma;
}

}  // namespace tevk
