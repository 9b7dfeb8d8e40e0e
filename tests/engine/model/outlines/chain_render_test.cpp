/*
 * Traces a drawn picture and renders the outlines again, which must restore it pixel by pixel. It
 * does so in three ways: filled, filled after a half turn, and as edges that a parity fill
 * completes. A second test places a shape partly outside the image and expects nothing to be
 * drawn.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "host/image/bit_rows.h"
#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

constexpr int kWidth = 90;
constexpr int kHeight = 70;

/// A ring of 70 pixels' width with a dot in it, and a slanted bar.
CImage drawn_shapes() {
  return painted_image(kWidth, kHeight, [](double x, double y) {
    const double radius = std::hypot(x - 36, y - 35);
    return radius < 5 || (radius > 20 && radius < 34) || std::abs(x - 80 + y / 10) < 3;
  });
}

void fill_from_edges(CImage& image) {
  for (int y = 0; y < image.y_size(); ++y) {
    // Starts outside in each row, so an odd number of edges in one row cannot spill into the next.
    bool inside = false;
    for (int x = 0; x < image.x_size(); ++x) {
      // Each set pixel is an edge that switches between ink and paper. It has to be read before
      // the line below overwrites it.
      inside ^= image.GetPixel(x, y) != 0;
      if (inside != (image.GetPixel(x, y) != 0)) image.InvertRect(tagRECT{x, y, x + 1, y + 1});
    }
  }
}

TEST(ChainRenderTest, DrawsWhatWasTraced) {
  CImage image = drawn_shapes();
  const Outlines outlines = traced(image);
  CImage filled(kWidth, kHeight, 1), edges(kWidth, kHeight, 1), turned(kWidth, kHeight, 1);
  for (const auto& outline : outlines) {
    const I2BOX& box = outline->box;
    outline->render_filled(box.left, box.top, PIXELS(&filled));
    // A half turn swaps opposite sides: a box from 10 to 20 across lands at 70 to 80 in the width
    // of 90.
    outline->render_filled_rotated(kWidth - box.right, kHeight - box.bottom, PIXELS(&turned));
    for_subtree<const POLY_BASE>(*outline, [&](const POLY_BASE& node) {
      // Draws the edges of one node at a time, so the nested ones need calls of their own. Filling
      // takes one call for the whole outline.
      as_chain(&node)->render_xor(node.box.left, node.box.top, PIXELS(&edges));
    });
  }
  EXPECT_TRUE(std::ranges::equal(filled.data(), image.data()));
  fill_from_edges(edges);
  EXPECT_TRUE(std::ranges::equal(edges.data(), image.data()));
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      ASSERT_EQ(turned.GetPixel(x, y), image.GetPixel(kWidth - 1 - x, kHeight - 1 - y)) << x << ' ' << y;
    }
  }
}

TEST(ChainRenderTest, StaysInTheImage) {
  const auto square = make_rectangle({100, 200, 164, 210});
  CImage image(64, 10, 1);
  for (I2COORD at : {I2COORD(-1, 0), I2COORD(0, -1), I2COORD(1, 0), I2COORD(0, 1)}) {
    // The position is that of the box's corner in the image, whatever the outline's own place. A
    // shift by one pixel already suppresses the whole shape instead of clipping it.
    square->render_filled(at.x, at.y, PIXELS(&image));
    square->render_filled_rotated(at.x, at.y, PIXELS(&image));
  }
  EXPECT_TRUE(std::ranges::all_of(image.data(), [](uint8_t byte) { return byte == 0; }));
  square->render_filled(0, 0, PIXELS(&image));
  EXPECT_TRUE(std::ranges::all_of(image.data(), [](uint8_t byte) { return byte == 0xFF; }));

  // A right edge on the image's border would lie in the next row.
  CImage edges(64, 10, 1);
  square->render_xor(0, 0, PIXELS(&edges));
  // The highest bit is the leftmost pixel of a word, so just the left edge remains.
  for (int y = 0; y < 10; ++y) EXPECT_EQ(row_word(edges.row(y), 0) | row_word(edges.row(y), 1), 1u << 31);
}

}  // namespace
}  // namespace tevk
