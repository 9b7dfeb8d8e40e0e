#pragma once
// What tells one accent from another.
#include <array>
#include <cstdint>

#include "engine/csel/accents/accent_zone.h"

namespace tevk {

constexpr int kAccentGridRows = 4;
constexpr int kAccentGridColumns = 5;
/// Black pixels by row and column, from the top left.
using AccentGrid = std::array<std::array<int, kAccentGridColumns>, kAccentGridRows>;

/// How many strokes stand side by side.
enum class AccentShape : uint8_t { one_stroke, parting, two_strokes };

struct AccentMeasures {
  AccentGrid grid{};
  // Columns of the grid: the outermost that have ink, and the one between
  int left = 0;
  int middle = 0;
  int right = 0;
  int capacity = 0;    // ink of a full cell
  int middle_ink = 0;  // of the middle column
  int side_ink = 0;    // of the columns beside it
  bool weak_middle = false;
  int contrast = 0;  // between left and right
  int diagonal = 0;  // above 0 for a stroke that falls to the right, below 0 for one that rises
  // How much more ink is at the bottom of the sides than in the middle
  int left_drop = 0;
  int right_drop = 0;
  // The same in the last row
  int left_corner = 0;
  int right_corner = 0;
  bool has_top_corner = false;
  AccentShape shape = AccentShape::one_stroke;
};

AccentMeasures measure_accent(const CSEL_GLYPH& glyph, const AccentZone& zone);

int grid_column_ink(const AccentGrid& grid, int column);

}  // namespace tevk
