/*
 * Measures what lies under outlines and boxes, from page hints or from a region's class map. Hints
 * are averaged into a score from 0 to 2, over the whole box of a small outline but just along the
 * contour of a larger one. Cells of a frame are counted a word at a time, and the inner box's
 * counts are then taken from the outer box's. Direction is decided by a balance of cells, and
 * border lines by proportions and distance alone.
 */
#include "engine/decomp/maps/map_counts.h"

#include <bit>

#include "engine/decomp/maps/cell_words.h"
#include "engine/decomp/maps/polygon_cells.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kFewLabels = 25;  // under an outline: they are all counted
constexpr uint8_t kTextLabel = 4;

constexpr int kLineElongation = 15;  // of a border line, at least one more
constexpr int kBorderMargin = 20;    // pixels between it and the map's side

// Weighs a text label as 2, another nonzero label as 1 and an empty one as 0. Labels 4, 1, 0 and 0
// give 0.75. With nothing added the mean is 0, as for an outline that lies wholly off the hints.
class LabelMean {
 public:
  void add(uint8_t label) {
    sum_ += label == kTextLabel ? 2 : label != 0;
    ++count_;
  }
  double value() const { return count_ == 0 ? 0 : static_cast<double>(sum_) / count_; }

 private:
  int sum_ = 0;
  int count_ = 0;
};

/// Cells from the first corner's to the last one's.
struct CellBox {
  int left, top, right, bottom;

  CellBox(int l, int t, int r, int b) : left(l), top(t), right(r), bottom(b) {}
  CellBox(const RegionMaps& maps, I2COORD first, I2COORD last)
      : left(maps.column_of(first.x)),
        top(maps.row_of(first.y)),
        right(maps.column_of(last.x)),
        bottom(maps.row_of(last.y)) {}

  // Boxes that don't meet end up with a last cell before the first one, which the counting loops
  // take as empty.
  void clip(const CellBox& other) {
    left = std::max(left, other.left);
    top = std::max(top, other.top);
    right = std::min(right, other.right);
    bottom = std::min(bottom, other.bottom);
  }
};

/// Counts cells by the word.
class CellCount {
 public:
  void add(uint64_t word) {
    constexpr auto kPlaceOf = [](uint8_t bit) { return std::countr_zero(bit); };
    text_ += word >> kPlaceOf(cell::text) & kEachCell;
    // The two marks are joined before they are added, so a cell that is both speck and picture
    // counts once.
    nontext_ += (word >> kPlaceOf(cell::speck) | word >> kPlaceOf(cell::picture)) & kEachCell;
    doubtful_ += word >> kPlaceOf(cell::doubtful) & kEachCell;
    if (++words_ == kMostWords) settle();
  }
  const FrameCells& total() {
    settle();
    return total_;
  }

 private:
  // The limit comes from the sum over the whole word, which `settle` gathers in the top byte. With
  // eight cells to a word, 31 words add up to at most 248; a 32nd could bring 256 and overflow it.
  static constexpr int kMostWords = 255 / kWordCells;  // so many counts fit into a byte

  void settle() {
    const auto sum_of = [](uint64_t counts) { return static_cast<int>(counts * kEachCell >> 56); };
    total_.text += sum_of(text_);
    total_.nontext += sum_of(nontext_);
    total_.doubtful += sum_of(doubtful_);
    text_ = nontext_ = doubtful_ = 0;
    words_ = 0;
  }

  uint64_t text_ = 0;
  uint64_t nontext_ = 0;
  uint64_t doubtful_ = 0;
  int words_ = 0;
  FrameCells total_;
};

FrameCells count_cells(const CellMap& map, const CellBox& box) {
  CellCount count;
  for (int column = box.left; column <= box.right; column += kWordCells) {
    // The last strip takes just the columns that remain: a box 10 columns wide is read as strips
    // of 8 and 2.
    const CellWords words(map, column, std::min(kWordCells, box.right + 1 - column));
    for (int row = box.top; row <= box.bottom; ++row) count.add(words.at(row));
  }
  return count.total();
}

}  // namespace

double outline_map_score(const POLY_STEP& outline, const PIXELS& hints, int scale) {
  const int left = outline.box.left / scale, right = outline.box.right / scale;
  const int top = outline.box.top / scale, bottom = outline.box.bottom / scale;
  LabelMean mean;
  if ((right - left + 1) * (bottom - top + 1) > kFewLabels) {
    int steps_left = 0;
    for (ChainStep step : outline.steps()) {
      // Takes one step, then skips `scale - 1`, so that a label is sampled about once as the
      // contour crosses it. At scale 4 these are steps 0, 4, 8 and so on. What lies inside so
      // large an outline doesn't count.
      if (steps_left-- > 0) continue;
      steps_left = scale - 1;
      const int x = step.x / scale, y = step.y / scale;
      if (x >= 0 && x < hints.x_size() && y >= 0 && y < hints.y_size()) mean.add(*hints.image_data(x, y));
    }
  } else {
    for (int y = std::max(top, 0); y <= std::min(bottom, hints.y_size() - 1); ++y) {
      for (int x = std::max(left, 0); x <= std::min(right, hints.x_size() - 1); ++x) mean.add(*hints.image_data(x, y));
    }
  }
  return mean.value();
}

bool runs_vertically(const POLY_VECT& outline, const CellMap& map) {
  int balance = 0;
  for_polygon_cells(outline, {{}, map, {}}, RunEnd::inclusive, [&](std::span<const uint8_t> cells) {
    // A cell with both directions cancels out, and a tie is answered as upright.
    for (uint8_t bits : cells) balance += ((bits & cell::vertical) != 0) - ((bits & cell::upright) != 0);
  });
  return balance > 0;
}

FrameCells count_frame_cells(const RegionMaps& maps, const I2BOX& outer, const I2BOX& inner) {
  const CellMap& map = maps.classes;
  CellBox cells(maps, outer.top_left(), {outer.right - 1, outer.bottom - 1});
  cells.clip({0, 0, map.width() - 1, map.height() - 1});
  CellBox hole(maps, inner.top_left(), inner.bottom_right());
  // Keeps the hole within the cells already counted, so that the differences can't fall below 0.
  hole.clip(cells);
  const FrameCells all = count_cells(map, cells), inside = count_cells(map, hole);
  return {all.text - inside.text, all.nontext - inside.nontext, all.doubtful - inside.doubtful};
}

bool is_border_line_box(const I2BOX& box, const RegionMaps& maps) {
  const I2BOX map = {maps.origin.x, maps.origin.y, clamp_coordinate(maps.origin.x + kCellSize * maps.classes.width()),
                     clamp_coordinate(maps.origin.y + kCellSize * maps.classes.height())};
  auto runs_along_side = [&](Axis axis) {
    const Axis across = cross_axis(axis);
    // The division drops the remainder: 320 by 20 pixels passes with 16, 319 by 20 fails with 15.
    // Distances are signed, so a box that sticks out over the map's side counts as near it.
    return extent(box, axis) / std::max(extent(box, across), 1) > kLineElongation &&
           (low_side(box, across) - low_side(map, across) <= kBorderMargin ||
            high_side(map, across) - high_side(box, across) <= kBorderMargin);
  };
  return runs_along_side(Axis::horizontal) || runs_along_side(Axis::vertical);
}

}  // namespace tevk
