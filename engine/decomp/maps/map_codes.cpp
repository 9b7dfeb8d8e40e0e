#include "engine/decomp/maps/map_codes.h"

#include <array>
#include <vector>

namespace tevk {
namespace {

constexpr std::array<uint8_t, 256> kNormalCodes = [] {
  constexpr std::array<uint8_t, 16> classes = {0, 1, 2, 1, 4, 2, 4, 2, 8, 9, 8, 9, 8, 8, 8, 8};
  constexpr int kept = cell::upright | cell::vertical;
  std::array<uint8_t, 256> codes{};
  for (int bits = 0; bits < 256; ++bits) {
    codes[bits] = static_cast<uint8_t>((bits & kept) | (bits & cell::line ? cell::line : classes[bits & 15]));
  }
  return codes;
}();

constexpr int kWindow = 8;           // cells of a separator that are looked at together
constexpr int kNeededLineCells = 4;  // of these

constexpr uint8_t kNotText = cell::doubtful | cell::speck | cell::line;

/// Closes the gaps in a window when it shows a separator, one or two cells wide from the column on, with no text across
/// it and nothing but text beside it. Answers how many columns it has.
int close_gaps(const CellMap& map, int column, int top) {
  const uint8_t* first = map.row(top) + column;
  const uint8_t* last = map.row(top + kWindow - 1) + column;
  if (((first[0] | first[1]) & kNotText) == 0 || ((last[0] | last[1]) & kNotText) == 0) return 0;

  uint8_t before = 0, next = 0, after_next = 0, text = 0, wide_text = 0;
  int line_cells = 0, next_line_cells = 0;
  for (int row = top; row < top + kWindow; ++row) {
    const uint8_t* at = map.row(row) + column;
    before |= at[-1];
    next |= at[1];
    after_next |= at[2];
    text |= at[-1] & at[0] & at[1] & cell::text;
    wide_text |= at[-1] & at[0] & at[1] & at[2] & cell::text;
    line_cells += (at[0] & cell::line) != 0;
    next_line_cells += (at[1] & cell::line) != 0;
  }
  if (line_cells < kNeededLineCells || (before & kNotText)) return 0;

  int width = 0;
  if ((next & kNotText) == 0 && text == 0 && (first[0] & kNotText) && (last[0] & kNotText)) {
    width = 1;
  } else if ((after_next & kNotText) == 0 && wide_text == 0 && next_line_cells >= kNeededLineCells) {
    width = 2;
  }
  for (int row = top; row < top + kWindow; ++row) {
    for (int i = 0; i < width; ++i) map.row(row)[column + i] |= cell::line;
  }
  return width;
}

}  // namespace

void clear_map_bits(const CellMap& map, uint8_t bits) {
  for (uint8_t& code : map.cells()) code &= static_cast<uint8_t>(~bits);
}

void normalise_map_codes(const CellMap& map) {
  for (uint8_t& code : map.cells()) code = kNormalCodes[code];
}

void extrapolate_separators(const CellMap& map) {
  std::vector<uint8_t> columns(map.width());  // what their cells have together
  for (int row = 0; row < map.height(); ++row) {
    const uint8_t* cells = map.row(row);
    for (int column = 0; column < map.width(); ++column) columns[column] |= cells[column];
  }
  for (int column = 1; column < map.width() - 2; ++column) {
    if ((columns[column] & cell::line) == 0) continue;
    for (int top = 0; top <= map.height() - kWindow; ++top) {
      if (close_gaps(map, column, top) == 2) columns[column + 1] |= cell::line;
    }
  }
}

}  // namespace tevk
