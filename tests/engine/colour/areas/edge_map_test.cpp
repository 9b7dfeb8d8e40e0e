/*
 * Draws a square, a triangle and a rule, and counts which of their edges stay marked on the page.
 * Shapes and outlines are given in pixels of the image, zones in pixels of the page, which are
 * four times as fine.
 */
#include "engine/colour/areas/edge_map.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

/// An image at 75 pixels an inch, of a page at 300.
class EdgeMap : public testing::Test {
 protected:
  static constexpr I2COORD kPage{1200, 1200};

  void fill(const I2BOX& box, uint8_t colour) {
    for (int y = box.top; y < box.bottom; ++y) std::fill_n(image_.row(y) + box.left, box.width(), colour);
  }
  /// Marked cells of the page in a box of the image.
  int marked_in(const I2BOX& box) const {
    const std::vector<uint8_t> map = render_edge_map(edges_, kPage, zones_);
    int count = 0;
    for (int y = box.top / 2; y < box.bottom / 2; ++y) {
      // A cell is 8 pixels of the page or 2 of the image wide; a row of the map has 152 cells, two
      // more than the page fills.
      for (int x = box.left / 2; x < box.right / 2; ++x) count += map[y * (kPage.x / 8 + 2) + x] != 0;
    }
    return count;
  }

  CImage image_{300, 300, 8, 75, 75};
  CImage edges_;
  std::vector<tagRECT> zones_;
};

TEST_F(EdgeMap, MarksWhatIsNeitherARectangleNorALine) {
  fill({20, 20, 29, 29}, 1);  // too short for lines
  // Row y of the triangle is 2 * y wide, so each side leans by one column a row.
  for (int y = 0; y < 60; ++y) fill({200 - y, 60 + y, 200 + y, 61 + y}, 2);
  fill({0, 200, 300, 204}, 3);
  edges_ = colour_edge_image(image_);
  EXPECT_GT(marked_in({16, 16, 40, 40}), 0);
  EXPECT_GT(marked_in({140, 60, 260, 118}), 40) << "the slanted sides";
  EXPECT_EQ(marked_in({0, 190, 300, 214}), 0) << "the rule";

  POLY_VECT square;
  square.set_box({20, 20, 29, 29});
  clear_edges_along_outline(square, edges_);
  EXPECT_EQ(marked_in({16, 16, 40, 40}), 0);

  // In pixels of the image the zone spans columns 125 to 275 and rows 50 to 125, which takes in
  // the whole triangle.
  zones_ = {{500, 200, 1100, 500}};
  EXPECT_EQ(marked_in({140, 60, 260, 118}), 0) << "in a zone";
}

}  // namespace
}  // namespace tevk
