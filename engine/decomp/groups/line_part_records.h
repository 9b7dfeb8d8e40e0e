#pragma once
// Rule lines and the character groups near them, while pieces of lines are told from characters.
#include <algorithm>
#include <array>
#include <vector>

#include "engine/decomp/groups/crossed_ink.h"
#include "engine/model/outlines/axis.h"
#include "host/base/geometry.h"

namespace tevk {

class CHAR_GROUP;

/// Pixels by which the pieces of a line may lie apart.
constexpr int kMaxPieceDistance = 50;

constexpr int pixels_of_mm(double length, int dpi) { return static_cast<int>((dpi + 1) / 25.4 * length); }

enum class PartState : uint8_t { none, line_part, crossed };
struct PieceLine;

/// A character group near a line.
struct LinePart {
  CHAR_GROUP* group;
  I2BOX box;
  PartState state = PartState::none;
  bool was_attached = false;  // it looked like a piece of a line at first
  double closeness = 0;       // of the character that decided on the state; negative: they overlap
  CrossedInk crossed_ink = {};
  std::vector<const PieceLine*> settled_lines = {};  // beside which it was looked at as a character
};

/// A line of the page with the groups that are taken for its pieces.
struct PieceLine {
  Axis axis;
  // Along the line and across it.
  int start;
  int end;
  int start_across;
  int end_across;
  int width;

  std::vector<LinePart*> parts = {};  // from the start to the end
  // How far the line reaches with its pieces.
  int first = 0;
  int last = 0;

  /// Where the line lies across its direction.
  double at(int place) const {
    if (start == end) return start_across;
    return start_across + static_cast<double>(place - start) * (end_across - start_across) / (end - start);
  }
};

/// The page in cells of a text line's size or so.
struct LinePartGrid {
  struct Cell {
    std::vector<LinePart*> groups;
    std::vector<PieceLine*> lines;  // whose pieces lie near
  };

  int cell_size = 0;  // pixels
  int columns = 0;
  int rows = 0;
  std::vector<Cell> cells = {};

  Cell& cell(int column, int row) { return cells[row * columns + column]; }
  /// The cells that a box touches; right and bottom are the last ones.
  I2BOX cells_of(const I2BOX& box) const {
    auto column = [this](int x) { return std::clamp(x / cell_size, 0, columns - 1); };
    auto row = [this](int y) { return std::clamp(y / cell_size, 0, rows - 1); };
    return {column(box.left), row(box.top), column(box.right), row(box.bottom)};
  }
};

}  // namespace tevk
