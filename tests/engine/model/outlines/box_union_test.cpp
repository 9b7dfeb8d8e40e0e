/*
 * Checks the outlines traced around a union of boxes, first on small drawings with known corners
 * and then on random ones. For the random rounds Grid paints the same boxes into cells and counts
 * area, pieces and holes by flood filling, which gives an independent answer to compare with.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

// Owns the outlines that the trace returns and deletes them when the test is done with them.
struct Union : DLIST<POLY_BASE> {
  explicit Union(std::vector<I2BOX> boxes) : DLIST<POLY_BASE>(boxes_to_union_outline(boxes)) {}
  ~Union() { delete_poly_list(*this); }
};

TEST(BoxUnionTest, TracesPiecesAndTheirHoles) {
  Union cross({{0, 10, 30, 20}, {10, 0, 20, 30}});
  ASSERT_EQ(cross.size(), 1u);
  EXPECT_EQ(cross.front()->step_count, 12);
  // Two bars of 300 share a square of 100, which must count once: 600 - 100 = 500.
  EXPECT_EQ(cross.front()->area, 500);

  Union ring({{0, 0, 30, 10}, {0, 20, 30, 30}, {0, 10, 10, 20}, {20, 10, 30, 20}});
  ASSERT_EQ(ring.size(), 1u);
  const POLY_REGN* outer = as_region(ring.front());
  EXPECT_EQ(corners_of(*outer), (std::vector<I2COORD>{{0, 30}, {30, 30}, {30, 0}, {0, 0}}));
  ASSERT_EQ(outer->children.size(), 1u);
  // The hole runs round in the opposite direction to the outer outline, in line with the negative
  // area expected of holes below.
  EXPECT_EQ(corners_of(*as_region(outer->children.front())),
            (std::vector<I2COORD>{{20, 20}, {10, 20}, {10, 10}, {20, 10}}));

  EXPECT_EQ(Union({{0, 0, 5, 5}, {5, 5, 10, 10}}).size(), 2u) << "a common corner joins nothing";
  // Boxes without width, or with their bottom above their top, cover nothing.
  EXPECT_TRUE(Union({{5, 0, 5, 10}, {0, 8, 10, 3}}).empty());
}

/// A drawing of boxes that counts its pieces and holes by filling.
class Grid {
 public:
  // Random boxes start at 1 or later and end at 13 at most, exclusive, so the outermost cells stay
  // empty and the background is one connected area.
  static constexpr int kSize = 14;
  explicit Grid(const std::vector<I2BOX>& boxes) {
    for (const I2BOX& box : boxes) {
      for (int y = box.top; y < box.bottom; ++y) {
        for (int x = box.left; x < box.right; ++x) cells_[y][x] = 1;
      }
    }
  }
  int area() const {
    int sum = 0;
    for (const auto& row : cells_) sum += static_cast<int>(std::ranges::count(row, 1));
    return sum;
  }
  /// The areas of one value; holes touch across corners, pieces don't.
  int count_areas(int value) const {
    // Works on a copy, because filling overwrites the cells that it has visited.
    auto cells = cells_;
    int areas = 0;
    for (int y = 0; y < kSize; ++y) {
      for (int x = 0; x < kSize; ++x) {
        if (cells[y][x] != value) continue;
        ++areas;
        fill(cells, x, y, value);
      }
    }
    return areas;
  }

 private:
  using Cells = std::array<std::array<int, kSize>, kSize>;
  static void fill(Cells& cells, int x, int y, int value) {
    if (x < 0 || y < 0 || x >= kSize || y >= kSize || cells[y][x] != value) return;
    // Marking the cell before going on stops the recursion from coming back to it.
    cells[y][x] = 2;
    for (int dy = -1; dy <= 1; ++dy) {
      for (int dx = -1; dx <= 1; ++dx) {
        // Empty cells spread in eight directions and filled ones in four.
        if (value == 0 || dx == 0 || dy == 0) fill(cells, x + dx, y + dy, value);
      }
    }
  }
  Cells cells_{};
};

TEST(BoxUnionTest, CoversWhatTheBoxesCover) {
  // The fixed seed repeats the same drawings in every run, so a failure can be reproduced.
  std::mt19937 random(7);
  auto up_to = [&random](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
  for (int round = 0; round < 3000; ++round) {
    std::vector<I2BOX> boxes;
    // Counting down to 0 inclusive gives 1 to 12 boxes.
    for (int i = up_to(12); i >= 0; --i) {
      int x = 1 + up_to(9), y = 1 + up_to(9);
      boxes.push_back({x, y, x + 1 + up_to(4), y + 1 + up_to(4)});
    }
    const Grid grid(boxes);
    Union pieces(boxes);
    int area = 0;
    int holes = 0;
    for (const POLY_BASE* piece : pieces) {
      EXPECT_GT(piece->area, 0);
      area += piece->area_with_holes();
      holes += static_cast<int>(piece->children.size());
      for (const POLY_BASE* hole : piece->children) {
        EXPECT_TRUE(piece->box.contains(hole->box));
        EXPECT_LT(hole->area, 0);
      }
    }
    ASSERT_EQ(area, grid.area());
    // An island inside a hole counts as a filled area too, so it must appear in the list as a
    // piece of its own.
    ASSERT_EQ(static_cast<int>(pieces.size()), grid.count_areas(1));
    // One of the empty areas is the background around the drawing, which isn't a hole.
    ASSERT_EQ(holes, grid.count_areas(0) - 1);
  }
}

}  // namespace
}  // namespace tevk
