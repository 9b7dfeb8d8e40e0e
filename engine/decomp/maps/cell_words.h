#pragma once
// Eight neighbouring cells of a row in a word, the first one lowest.
#include <cstring>

#include "engine/decomp/cell_map.h"

namespace tevk {

constexpr int kWordCells = sizeof(uint64_t);
constexpr uint64_t kEachCell = 0x0101010101010101;  // times a cell's bits: eight cells with these

inline uint64_t load_cells(const uint8_t* cells) {
  uint64_t word;
  std::memcpy(&word, cells, sizeof word);
  return word;
}

/// The cells of a row from a column on, as far as the row reaches; those behind it are 0.
inline uint64_t cells_from(const uint8_t* row, int width, int column) {
  if (column + kWordCells <= width) return load_cells(row + column);
  if (width >= kWordCells) return load_cells(row + width - kWordCells) >> 8 * (column + kWordCells - width);
  uint64_t word = 0;
  for (int i = width - 1; i >= column; --i) word = word << 8 | row[i];
  return word;
}

/// Up to eight columns of a map.
class CellWords {
 public:
  CellWords(const CellMap& map, int column, int count)
      : map_(map),
        column_(std::max(std::min(column, map.width() - kWordCells), 0)),
        shift_(8 * (column - column_)),
        mask_(~uint64_t{0} >> 8 * (kWordCells - count)) {}
  uint64_t at(int row) const {
    const uint8_t* cells = map_.row(row);
    return (map_.width() >= kWordCells ? load_cells(cells + column_) : cells_from(cells, map_.width(), 0)) >> shift_ &
           mask_;
  }

 private:
  const CellMap& map_;
  int column_;
  int shift_;  // bits in front of the first column
  uint64_t mask_;
};

/// A 1 in each cell that has one of the bits.
constexpr uint64_t cells_with(uint64_t word, uint8_t bits) {
  constexpr uint64_t kLowBits = 0x7F * kEachCell;
  const uint64_t found = word & bits * kEachCell;
  return (((found & kLowBits) + kLowBits) | found) >> 7 & kEachCell;
}

/// The cells' values added up.
constexpr int sum_of_cells(uint64_t word) {
  constexpr uint64_t kEvenCells = 0x00FF00FF00FF00FF, kEachPair = 0x0001000100010001;
  return static_cast<int>(((word & kEvenCells) + (word >> 8 & kEvenCells)) * kEachPair >> 48);
}

/// Sets a stretch of cells to what `convert` makes of another one, eight at a time.
template <class Convert>
void convert_cells(const uint8_t* from, uint8_t* to, int count, const Convert& convert) {
  auto store = [](uint8_t* cells, uint64_t word, int cell_count) { std::memcpy(cells, &word, cell_count); };
  int i = 0;
  for (; i + kWordCells <= count; i += kWordCells) store(to + i, convert(load_cells(from + i)), kWordCells);
  for (; i < count; ++i) store(to + i, convert(from[i]), 1);
}

/// Calls `visit` with all cells of a row's stretch, eight to a word where it is long enough; some come twice.
template <class Visit>
void for_words(uint8_t* cells, int count, const Visit& visit) {
  auto visit_word = [&visit](uint8_t* at) {
    uint64_t word = load_cells(at);
    visit(word);
    std::memcpy(at, &word, sizeof word);
  };
  if (count < kWordCells) {
    for (int i = 0; i < count; ++i) {
      uint64_t word = cells[i];
      visit(word);
      cells[i] = static_cast<uint8_t>(word);
    }
    return;
  }
  for (int i = 0; i < count - kWordCells; i += kWordCells) visit_word(cells + i);
  visit_word(cells + count - kWordCells);
}

}  // namespace tevk
