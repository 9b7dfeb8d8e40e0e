#pragma once
// What the letters of a run of text tell about the cells that it was parted into.
#include <algorithm>
#include <span>
#include <vector>

#include "engine/blocking/block_records.h"

namespace tevk {

/// What is asked of a member's reading.
struct CellLetter {
  explicit CellLetter(const CHAR_GROUP& member);

  I2BOX box;
  bool is_figure;
  bool is_letter;
  bool is_sign;
  bool is_narrow;
  bool is_wide;
  // Whether a boundary in it is wrong: one that costs little, and one that costs much.
  bool resists_cut;
  bool resists_costly_cut;
};

/// Letters in cells of their own. Only with a fixed pitch narrow ones take as much room as wide ones.
struct CellKinds {
  int narrow = 0;
  int wide = 0;
  int evidence() const { return std::min(narrow, wide); }
  CellKinds operator+(const CellKinds& b) const { return {narrow + b.narrow, wide + b.wide}; }
};

struct RunLetters {
  bool is_cut_wrongly = false;
  int numeric_cells = 0;
  int alphabetic_cells = 0;
  // By the place of the cell in the run.
  CellKinds first;
  CellKinds middle;
  CellKinds last;

  bool is_numeric() const { return numeric_cells > alphabetic_cells; }
};

/// Reads a run by its boundaries. The letters are those of its line from the first one that may lie in it.
RunLetters read_run(std::span<const PITCH_GAP> boundaries, std::span<const CellLetter> letters, bool is_dotted);

}  // namespace tevk
