#pragma once
#include <cstdint>
#include <vector>

#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/font_word.h"
#include "host/base/geometry.h"

namespace tevk {

/// How much ink print lacks along its outlines at each place of a page, so that weights can be compared across it.
class WEIGHT_GRID {
 public:
  struct Cell {
    float offset = 0;    // for each pixel of outline
    uint32_t count = 0;  // of words that told it
  };

  /// For places up to the lower right corner of the regions.
  explicit WEIGHT_GRID(const ISLIST<POLY_REGN>& regions);

  /// Places beyond the sides count as the nearest one inside. Cells that few words told ask their neighbours.
  Cell& at(I2COORD place);

 private:
  Cell& cell(int column, int row) { return cells_[static_cast<std::size_t>(row) * columns_ + column]; }

  int columns_ = 1;
  int rows_ = 1;
  std::vector<Cell> cells_;
};

/// Adds what a word tells by its font.
void update_weight_grid(WEIGHT_GRID::Cell& cell, const FONT_WORD& word, const FONT_RECORD& font);

}  // namespace tevk
