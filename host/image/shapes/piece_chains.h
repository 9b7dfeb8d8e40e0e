#pragma once
// Dots and dashes that follow one another, as in rules, leaders and shaded grounds.
#include <vector>

#include "host/image/shapes/ink_parts.h"

namespace tevk {

/// A part of the ink as seen along a line, which may run level or upright.
struct LinePiece {
  LinePiece(const InkPart& part, bool is_vertical);

  int from, to;   // along the line
  int low, high;  // across it
  int pixels;

  double centre() const { return (low + high) / 2.0; }
  int length() const { return to - from; }
  int thickness() const { return high - low; }
};

/// Pieces on one line, which may lie askew or bend.
struct PieceChain {
  std::vector<LinePiece> pieces;
  bool is_vertical = false;
  // Those of its middle piece, in pixels:
  int thickness = 0, length = 0;
  int gap = 0;  // to the next one

  int from() const { return pieces.front().from; }
  int to() const { return pieces.back().to; }
  int extent() const { return to() - from(); }
  int step() const { return length + gap; }
  bool is_dashed() const { return length > 2 * thickness; }
};

/// Chains of pieces that are alike and stand at even distances. `letter` is the height of the page's letters in pixels.
std::vector<PieceChain> find_chains(const std::vector<InkPart>& parts, bool is_vertical, int letter);

}  // namespace tevk
