#pragma once
// Text lines cut at their wide gaps.
#include <vector>

#include "engine/regions/columns/column.h"

namespace tevk {

class POLY_REGN;
struct BK_LINE;

/// Whether a stretch of a line is large enough to be text.
constexpr bool is_text_sized(const I2BOX& box, int resolution) {
  return box.width() > resolution / 60 && box.height() > resolution / 30;
}

/// The stretches of a line between gaps of a fifth of its height and more, without its specks.
std::vector<I2BOX> line_stretches(const BK_LINE& line);

/// Adds those of a region's lines, moved as if the page stood straight. Tables give none.
void make_column_pieces(const POLY_REGN& region, int resolution, double skew, ColumnPieces& pieces);

}  // namespace tevk
