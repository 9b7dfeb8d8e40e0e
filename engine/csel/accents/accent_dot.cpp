/*
 * Tells a dot from the other marks in two steps. measure_dot looks at the mark's proportions and
 * how evenly its rows and columns are filled; is_dot_accent then sets that against the slant,
 * corners and contrast of the grid, more strictly where an acute or grave is possible too.
 */
#include "engine/csel/accents/accent_dot.h"

#include <algorithm>
#include <cstdlib>

#include "engine/csel/accents/accent_analysis.h"

namespace tevk {
namespace {

/// The greater of the two middle counts, or the one in the middle.
int middle_count(const uint16_t* counts, int size) {
  const int middle = counts[size / 2];
  return size % 2 ? middle : std::max<int>(middle, counts[size / 2 - 1]);
}

bool is_dot_shape(const AccentZone& zone, uint8_t possible) {
  const int width = zone.width;
  const int height = zone.height;
  // Column counts are indexed from the glyph's left edge and row counts from the top of the zone,
  // so only the columns need an offset.
  const uint16_t* columns = zone.column_ink.data() + zone.left;
  const uint16_t* rows = zone.row_ink.data();
  const int middle_column = middle_count(columns, width);
  const int middle_row = middle_count(rows, height);
  const int column_limit = middle_column >= height ? width - 1 : width;
  bool is_dot = middle_row >= column_limit && middle_column >= height - 1;

  if (height < width || possible & (kAcute | kGrave)) {
    // A mark 12 wide and 8 high is allowed a difference of 3. Its 4 cancels the verdict of the
    // middle lines but stays within 6, so the count of full lines below decides.
    const int allowed = (std::min(width, height) - 1) / 3 + 1;
    const int difference = std::abs(width - height);
    if (difference > 2 * allowed) return false;
    if (difference > allowed) is_dot = false;
  }
  if (is_dot) return true;

  const auto full_columns = std::count_if(columns, columns + column_limit, [&](int ink) { return ink >= height - 1; });
  const auto full_rows = std::count_if(rows, rows + height, [&](int ink) { return ink >= width - 1; });
  // Lines lacking one pixel still count as full, which leaves room for rounded corners and ragged
  // edges.
  if (full_rows >= height / 2 && full_columns >= width / 2) return true;
  return full_columns > 0 && full_rows > 0 && full_columns + full_rows > std::min(width, height);
}

int density_percent(const AccentZone& zone) {
  int ink = 0;
  int rows = 0;
  for (int y = 0; y < zone.height; ++y) {
    // A lone pixel in the first or last row is taken as a spur and would lower the density unduly.
    // If no row is left, the density is 0.
    if ((y == 0 || y == zone.height - 1) && zone.row_ink[y] == 1) continue;
    ink += zone.row_ink[y];
    ++rows;
  }
  return rows == 0 ? 0 : 100 * ink / (zone.width * rows);
}

}  // namespace

AccentDot measure_dot(const AccentZone& zone, uint8_t possible) {
  return {is_dot_shape(zone, possible), 100 * zone.height / zone.glyph_height, density_percent(zone)};
}

bool is_dot_accent(const AccentDot& dot, const AccentZone& zone, const AccentMeasures& m, uint8_t possible) {
  // A mark under 4 pixels wide passes as a dot before its shape is looked at.
  if (zone.width < 4) return true;
  if (!dot.is_dot || zone.split || m.shape != AccentShape::one_stroke) return false;
  const int full = m.capacity;
  const int slant = std::abs(m.diagonal);
  const bool strong_middle = m.middle_ink >= m.side_ink;
  // Both a steep slant and a thin but tall mark speak against a dot.
  if (slant > 3 * full || (dot.density_percent < 65 && dot.height_percent > 28)) return false;
  if (possible & (kAcute | kGrave) && slant > 2 * full) return strong_middle;

  const int corners = m.grid[0][m.left] + m.grid[0][m.right] + m.grid[3][m.left] + m.grid[3][m.right];
  // A round mark leaves the outer corners of the grid nearly empty: together they hold no more
  // than one full cell.
  if (strong_middle || corners <= full) return true;
  if (dot.density_percent > 75 && dot.height_percent < 30) return true;
  if (dot.density_percent > 70 && dot.height_percent < 20) return true;
  // Small cells get more tolerance in proportion: a capacity of 6 allows 3, a capacity of 3 allows
  // 4.
  const int even = full >= 4 ? full / 2 : full + 1;
  if (m.contrast <= even && slant <= even) return true;
  return slant <= full && std::abs(m.left_drop - m.right_drop) <= even && m.left_drop < 0 && m.right_drop < 0;
}

}  // namespace tevk
