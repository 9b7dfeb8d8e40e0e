#pragma once
// The objects of a mask, each with the one colour of its ink.
#include <cstdint>
#include <vector>

#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/image/image.h"

namespace tevk {

struct ColourObject {
  const POLY_STEP* outline = nullptr;
  bool is_line = false;     // of a rule
  int ink = 0;              // pixels
  bool has_colour = false;  // otherwise it counts as black
  RGB8 colour{};            // as it was measured
  int entry = 0;            // of the palette that all share
};

struct ColourObjects {
  OwnedNodes tree;  // holds the outlines
  std::vector<ColourObject> objects;
  std::vector<I2BOX> dropped;  // to the background
  RgbPalette palette{};
};

/// Finds the objects of a mask and their colours. What is too thick for text, or no darker or lighter than its ground,
/// is left out: it belongs to the background.
ColourObjects find_colour_objects(CImage& selector, const CImage& colours);

}  // namespace tevk
