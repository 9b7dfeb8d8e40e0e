/*
 * Works on the bytes of a cell map in place: clears bits, folds mixed codes through a table and
 * closes gaps in separators. For the last, a window of eight rows slides down each column that has
 * enough line cells, with running counts instead of a fresh look at all its rows. The counts have
 * to match the cells, so filling a gap corrects them too.
 */
#include "engine/decomp/map_codes.h"

#include <array>
#include <vector>

namespace tevk {
namespace {

constexpr std::array<uint8_t, 256> kNormalCodes = [] {
  constexpr std::array<uint8_t, 16> classes = {0, 1, 2, 1, 4, 2, 4, 2, 8, 9, 8, 9, 8, 8, 8, 8};
  constexpr int kept = cell::upright | cell::vertical;
  std::array<uint8_t, 256> codes{};
  for (int bits = 0; bits < 256; ++bits) {
    // A line bit displaces the class altogether. Without it the low four bits pick an entry: 3
    // gives 1, 5 gives 2 and 11 gives 9.
    codes[bits] = static_cast<uint8_t>((bits & kept) | (bits & cell::line ? cell::line : classes[bits & 15]));
  }
  return codes;
}();

constexpr int kWindow = 8;           // cells of a separator that are looked at together
constexpr int kNeededLineCells = 4;  // of these

constexpr uint8_t kNotText = cell::doubtful | cell::speck | cell::line;

/// Closes the gaps of separators that are one or two cells wide and start in one column.
class SeparatorWindow {
 public:
  SeparatorWindow(const CellMap& map, int column) : map_(map), column_(column) {}

  void run() {
    for (int row = 0; row < map_.height(); ++row) {
      count(row, 1);
      const int top = row - kWindow + 1;
      // A map with fewer than eight rows doesn't fill the window and stays unchanged.
      if (top < 0) continue;
      if (before_ == 0) close_gaps(top, row);
      count(top, -1);
    }
  }

 private:
  uint8_t* cells(int row) const { return map_.row(row) + column_; }

  void count(int row, int sign) {
    const uint8_t* at = cells(row);
    // Text counts only where it runs across the column and both its neighbours.
    const int text = at[-1] & at[0] & at[1] & cell::text;
    before_ += (at[-1] & kNotText) ? sign : 0;
    next_ += (at[1] & kNotText) ? sign : 0;
    after_next_ += (at[2] & kNotText) ? sign : 0;
    line_ += (at[0] & cell::line) ? sign : 0;
    next_line_ += (at[1] & cell::line) ? sign : 0;
    text_ += text ? sign : 0;
    wide_text_ += (text & at[2]) ? sign : 0;
  }

  void close_gaps(int top, int bottom) {
    const uint8_t *first = cells(top), *last = cells(bottom);
    // Line cells in rows 0, 2, 5 and 7 are four of eight, so the rows between are filled. Both end
    // rows must be marked, which keeps a separator from growing past its ends.
    if (next_ == 0 && text_ == 0 && line_ >= kNeededLineCells && (first[0] & kNotText) && (last[0] & kNotText)) {
      for (int row = top; row <= bottom; ++row) cells(row)[0] |= cell::line;
      line_ = kWindow;
    } else if (after_next_ == 0 && wide_text_ == 0 && line_ >= kNeededLineCells && next_line_ >= kNeededLineCells &&
               ((first[0] | first[1]) & kNotText) && ((last[0] | last[1]) & kNotText)) {
      for (int row = top; row <= bottom; ++row) {
        cells(row)[0] |= cell::line;
        cells(row)[1] |= cell::line;
      }
      // Line bits are among those next_ counts, so it follows; otherwise count(top, -1) would take
      // off more than was added.
      line_ = next_line_ = next_ = kWindow;
    }
  }

  const CellMap& map_;
  int column_;
  // Rows of the window by what stands in them, seen from the column.
  int before_ = 0;
  int next_ = 0;
  int after_next_ = 0;
  int line_ = 0;
  int next_line_ = 0;
  int text_ = 0;
  int wide_text_ = 0;
};

}  // namespace

void clear_map_bits(const CellMap& map, uint8_t bits) {
  for (uint8_t& code : map.cells()) code &= static_cast<uint8_t>(~bits);
}

void normalise_map_codes(const CellMap& map) {
  for (uint8_t& code : map.cells()) code = kNormalCodes[code];
}

// The window reads one cell before its column and two after it, so the first column and the last
// two get none.
void extrapolate_separators(const CellMap& map) {
  std::vector<int> line_cells(map.width());
  for (int row = 0; row < map.height(); ++row) {
    for (int column = 0; column < map.width(); ++column) line_cells[column] += (map.row(row)[column] & cell::line) != 0;
  }
  // Closing the gaps beside a column adds cells only to columns that have enough of them.
  for (int column = 1; column < map.width() - 2; ++column) {
    if (line_cells[column] >= kNeededLineCells) SeparatorWindow(map, column).run();
  }
}

}  // namespace tevk
