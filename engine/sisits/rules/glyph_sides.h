#pragma once
// What rules of several letters ask about the sides of a glyph.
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

/// How much white both sides have together in each row, beyond the least, as an outline of its own.
SIDE_PROFILE sum_of_sides(const GlyphView& view);
/// Both sides together keep their distance: their sum runs straight.
bool has_parallel_sides(const GlyphView& view);

}  // namespace tevk
