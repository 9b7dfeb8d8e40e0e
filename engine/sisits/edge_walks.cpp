/*
 * Two ways to move through the blank parts of a glyph until ink or an edge stops them. The walk
 * goes diagonally towards a corner and feels its way along ink; the scan goes straight towards one
 * side and dodges ink by single steps. Both only read the glyph and return the last place reached,
 * which is the start if no step was possible.
 */
#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// A glyph and a way to go through it. Steps that go on are `along`, those to the side `across`; the glyph's far edges
/// in that direction are walls.
struct Walker {
  bool is_blocked(GlyphPoint place) const {
    // Only the two edges ahead are tested, since a walk never steps back from its start.
    const bool is_beyond_row = down > 0 ? place.row >= glyph.height : place.row < 0;
    const bool is_beyond_col = right > 0 ? place.col >= glyph.width : place.col < 0;
    return is_beyond_row || is_beyond_col || glyph.has_ink_at(place.row, place.col);
  }
  int rows_left(GlyphPoint place) const { return down > 0 ? glyph.height - 1 - place.row : place.row; }
  int cols_left(GlyphPoint place) const { return right > 0 ? glyph.width - 1 - place.col : place.col; }

  const SISITS_GLYPH& glyph;
  int down;   // 1, or -1 for up
  int right;  // 1, or -1 for left
};

}  // namespace

GlyphPoint glyph_edge_walk(const SISITS_GLYPH& glyph, GlyphPoint from, EdgeWalk way) {
  const Walker walker{glyph, way == EdgeWalk::down_right || way == EdgeWalk::down_left ? 1 : -1,
                      way == EdgeWalk::up_right || way == EdgeWalk::down_right ? 1 : -1};
  GlyphPoint place = from;
  for (;;) {
    const GlyphPoint ahead{place.row + walker.down, place.col};
    const GlyphPoint beside{place.row, place.col + walker.right};
    const GlyphPoint across{ahead.row, beside.col};
    const bool ahead_blocked = walker.is_blocked(ahead);
    const bool beside_blocked = walker.is_blocked(beside);
    // A free diagonal place doesn't help here: the walk doesn't slip between two blocked
    // neighbours.
    if (ahead_blocked && beside_blocked) return place;
    if (!walker.is_blocked(across)) {
      place = across;
    } else if (ahead_blocked) {
      place = beside;
    } else if (beside_blocked) {
      place = ahead;
    } else {
      // Only the diagonal place has ink. The step goes where more is left: at row 2, column 1 of a
      // glyph with 10 rows and 6 columns, going down and right, 7 rows against 4 columns means
      // down. A tie goes sideways.
      place = walker.rows_left(place) > walker.cols_left(place) ? ahead : beside;
    }
  }
}

// Works in `along` and `across`, so that one loop serves all four directions; the result is turned
// back into row and column at the end.
GlyphPoint glyph_edge_scan(const SISITS_GLYPH& glyph, GlyphPoint from, EdgeScan way, Numbers<kMaxGlyphRows>* trace) {
  const bool by_row = way == EdgeScan::left || way == EdgeScan::right;
  const int step = way == EdgeScan::right || way == EdgeScan::down ? 1 : -1;
  const int length = by_row ? glyph.width : glyph.height;
  const int breadth = by_row ? glyph.height : glyph.width;
  const auto has_ink = [&](int along, int across) {
    return by_row ? glyph.has_ink_at(across, along) : glyph.has_ink_at(along, across);
  };
  int along = by_row ? from.col : from.row;
  int across = by_row ? from.row : from.col;
  for (int steps = 0;; ++steps) {
    const int next = along + step;
    if (next < 0 || next >= length) break;
    if (has_ink(next, across)) {
      const auto is_free = [&](int side) {
        // A dodge needs the side place free both here and one step ahead, otherwise it would cut
        // through ink.
        return side >= 0 && side < breadth && !has_ink(along, side) && !has_ink(next, side);
      };
      const bool before = is_free(across - 1);
      const bool behind = is_free(across + 1);
      if (!before && !behind) break;
      if (before && behind) {
        // With both sides free it turns towards the middle: for a breadth of 9, 3 becomes 4 and 4
        // becomes 3.
        across += across < (breadth - 1) / 2 ? 1 : -1;
      } else {
        across += behind ? 1 : -1;
      }
    }
    along = next;
    // Entry 0 is the place after the first step; the start isn't recorded.
    if (trace) trace->set(steps, across);
  }
  return by_row ? GlyphPoint{across, along} : GlyphPoint{along, across};
}

}  // namespace tevk
