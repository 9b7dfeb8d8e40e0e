#pragma once
// Byte maps over a page or a region, one byte to a cell of 8 x 8 pixels.
#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

constexpr int kCellSize = 8;  // pixels

/// What a cell's bits say. The first five are also the classes of character groups, which paint them.
namespace cell {
constexpr uint8_t text = 0x01;
constexpr uint8_t doubtful = 0x02;
constexpr uint8_t speck = 0x04;
constexpr uint8_t picture = 0x08;
constexpr uint8_t line = 0x10;  // rules, frames and other separators
constexpr uint8_t text_area = 0x20;
// Until the text areas are found: how the text in the cell runs.
constexpr uint8_t upright = 0x40;
constexpr uint8_t vertical = 0x80;
// Afterwards: an area with many well-aligned groups; a gap that was bridged.
constexpr uint8_t dense_area = 0x40;
constexpr uint8_t bridged = 0x80;
}  // namespace cell

/// Neighbouring cells of a row or column; `end` is one past the last.
struct CellSpan {
  int first;
  int end;
};

/// The cells that a stretch of pixels covers, at least one. What is longer than a cell loses a fringe of a pixel at
/// either end. The pixels count from the map's corner.
constexpr CellSpan covered_cells(int low, int high) {
  const int fringe = high - low > kCellSize ? 1 : 0;
  const int first = (low + fringe) / kCellSize;
  return {first, std::max(first + 1, (high - fringe + kCellSize - 1) / kCellSize)};
}

/// A view of a map: copies look at the same cells. Outside it cells read as 0, and nothing is written.
class CellMap {
 public:
  CellMap() = default;
  CellMap(uint8_t* cells, int width, int height) : cells_(cells), width_(width), height_(height) {}

  int width() const { return width_; }
  int height() const { return height_; }
  bool is_empty() const { return width_ == 0 || height_ == 0; }
  bool contains(int x, int y) const {
    return static_cast<unsigned>(x) < static_cast<unsigned>(width_) &&
           static_cast<unsigned>(y) < static_cast<unsigned>(height_);
  }

  uint8_t at(int x, int y) const { return contains(x, y) ? row(y)[x] : 0; }
  void set(int x, int y, uint8_t bits) const {
    if (contains(x, y)) row(y)[x] |= bits;
  }
  void clear(int x, int y, uint8_t bits) const {
    if (contains(x, y)) row(y)[x] &= static_cast<uint8_t>(~bits);
  }

  /// Unchecked, for inner loops.
  uint8_t* row(int y) const { return cells_ + static_cast<std::ptrdiff_t>(y) * width_; }
  std::span<uint8_t> cells() const { return {cells_, static_cast<std::size_t>(width_) * height_}; }

 private:
  uint8_t* cells_ = nullptr;
  int width_ = 0;
  int height_ = 0;
};

/// A map with cells of its own, which are 0 at first.
class MapBuffer {
 public:
  MapBuffer(int width, int height) : width_(width), height_(height), cells_(static_cast<std::size_t>(width) * height) {}
  CellMap map() { return {cells_.data(), width_, height_}; }

 private:
  int width_;
  int height_;
  std::vector<uint8_t> cells_;
};

/// The two maps of a region and the pixel at which their first cell starts.
struct RegionMaps {
  I2COORD origin;
  CellMap classes;  // bits as above
  CellMap scores;   // how sure the text is, 1 to 127; also taken as its size. 0: no text

  /// Truncates toward zero: the pixels left of the first cell belong to it as well.
  int column_of(int x) const { return (x - origin.x) / kCellSize; }
  int row_of(int y) const { return (y - origin.y) / kCellSize; }
};

}  // namespace tevk
