#pragma once
// What rules of several letters ask about the sides of a glyph.
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {

/// A hollow on one side.
struct SideBay {
  int vertex = 0;
  int row = 0;
  int depth = 0;  // its distance from the side
  int first = 0;  // vertices around it
  int last = 0;
  int slope = 0;
};
/// False unless the side has exactly one.
bool find_only_bay(const SIDE_PROFILE& side, SideBay& bay);

/// The deepest notch of a side, in percent, and how many there are.
struct SideNotch {
  int vertex = 0;
  int count = 0;
  int place = 0;
  int depth = 0;
};
enum class PercentOf { size, last_place };
SideNotch deepest_notch(const SIDE_PROFILE& side, PercentOf whole);

/// Outer rows and columns so thin that they are a tip, not an edge.
struct ThinEdges {
  bool top;
  bool bottom;
  bool left;
  bool right;
};
/// With at most half the ink of the next ones.
ThinEdges thin_edges_of(const GlyphView& view);

/// How much is missing at the corners of the box, in 256ths of a pixel.
struct Corners {
  int left() const { return top_left + bottom_left; }
  int right() const { return top_right + bottom_right; }

  int top_left;
  int bottom_left;
  int top_right;
  int bottom_right;
};
Corners corners_of(const GlyphView& view, const ThinEdges& thin);

/// How many values at the beginning lie away from the side.
int slow_start(const SIDE_PROFILE& side);

/// The slope from which a piece of the left or right side is the underside of a bar or serif.
int steepness_of_bar(int width);

/// The left edge of a capital.
struct CapitalStem {
  bool leans() const { return !is_full || slope < -5; }

  int slope = 0;
  bool is_full = false;  // a full column; otherwise a long straight side
};
/// What a stem without a full column has to keep to.
struct CapitalStemLimits {
  int tolerance;
  int least_slope;
  int most_slope;
};
/// Tells the slant by it.
std::optional<CapitalStem> find_capital_stem(ShapeContext& shape, const GlyphView& view,
                                             const CapitalStemLimits& limits);
/// The steepest piece of the left side, without its ends; -1 for none.
int steepest_inside(const GlyphView& view);

/// How much white both sides have together in each row, beyond the least, as an outline of its own.
SIDE_PROFILE sum_of_sides(const GlyphView& view);
/// Both sides together keep their distance: their sum runs straight.
bool has_parallel_sides(const GlyphView& view);

}  // namespace tevk
