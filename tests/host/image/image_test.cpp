/*
 * Checks filling, copying and pasting on small images by comparing single pixels with a simple
 * rule, using rectangles that end inside a byte or beyond the image. Sizes and depths that are
 * refused follow, then PIXELS views, which draw on a given image or keep an allocated one alive.
 */
#include "host/image/image.h"

#include <gtest/gtest.h>

#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

TEST(ImageTest, RectanglesChangeExactlyTheirPixels) {
  // At one bit some of these lie within a byte or span several; the last two reach past the image
  // and are empty.
  const tagRECT rects[] = {{0, 0, 40, 4}, {3, 1, 5, 2}, {7, 0, 8, 4}, {5, 1, 33, 3}, {-9, -9, 99, 1}, {20, 2, 20, 4}};
  for (int bits : {1, 8, 24}) {
    for (const tagRECT& rect : rects) {
      CImage image(40, 4, bits);
      // A new image holds zeros, so this sets every pixel, and only the cleared ones read 0 below.
      image.InvertRect();
      image.ClearRect(rect);
      for (int y = 0; y < 4; ++y) {
        for (int x = 0; x < 40; ++x) {
          const bool inside = x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom;
          ASSERT_EQ(image.GetPixel(x, y) == 0, inside) << bits << " bits, " << x << "," << y;
        }
      }
      // Now all pixels are set again and inverting makes them zeros. A byte other than 0 means
      // that bits behind the end of a row were changed.
      image.SetRect(rect);
      image.InvertRect();
      EXPECT_TRUE(std::ranges::all_of(image.data(), [](uint8_t byte) { return byte == 0; })) << "padding touched";
    }
  }
}

TEST(ImageTest, CopiesLandWhereverTheyAreLaid) {
  for (int bits : {1, 8, 24}) {
    CImage source(45, 3, bits);
    for (int x = 0; x < 45; x += 1 + x % 4) source.SetRect(tagRECT{x, x % 3, x + 1, 3});
    for (int left : {0, 3, 8}) {
      for (int to : {-20, -3, 0, 1, 3, 8, 30}) {
        CImage target(50, 4, bits);
        target.SetRect();
        // The area reaches below the source's three rows, and its place may lie partly outside the
        // target; both are cut. Row 0 of the target stays as it was, so its first pixel serves
        // below as the value of an untouched one.
        target.CopyRect({to, 1}, source, {left, 0, 43, 9});
        for (int x = 0; x < 50; ++x) {
          const bool covered = x >= to && x < to + 43 - left;
          for (int y = 0; y < 3; ++y) {
            ASSERT_EQ(target.GetPixel(x, y + 1), covered ? source.GetPixel(x - to + left, y) : target.GetPixel(0, 0))
                << bits << " bits from " << left << " to " << to << " at " << x << "," << y;
          }
        }
      }
    }
  }
}

TEST(ImageTest, ImpossibleImagesAreRefused) {
  EXPECT_THROW(CImage(kMaxImageSide + 1, 1, 1), std::length_error);
  EXPECT_THROW(CImage(1, -1, 1), std::length_error);
  EXPECT_THROW(CImage(1, 1, 4), std::invalid_argument);
  EXPECT_TRUE(CImage(0, 5, 1).is_empty());
}

TEST(PixelsTest, PastedInkJoinsWhatIsThere) {
  const CImage ink = drawn_image({"#.#", ".#."});
  CImage grey(3, 2, 8);
  for (int y = 0; y < 2; ++y) {
    // Any value but 0 counts as ink when pasted.
    for (int x = 0; x < 3; ++x) grey.row(y)[x] = ink.GetPixel(x, y) ? 7 : 0;
  }
  for (CImage source : {ink, grey}) {
    CImage page = drawn_image({"#.........", "..........", ".........."});
    const PIXELS view(&page);
    view.paste_in(PIXELS(&source), 0, 0);
    view.paste_in(PIXELS(&source), 6, 1);
    // At 9 only the left column still fits, and at -2 only the right one.
    view.paste_in(PIXELS(&source), 9, 2);
    view.paste_in(PIXELS(&source), -2, 1);
    EXPECT_EQ(drawing_of(page), (std::vector<std::string>{"#.#.......", "##....#.#.", ".......#.#"}));
  }
}

TEST(PixelsTest, AllocatedPixelsLiveAsLongAsACopyOfTheView) {
  PIXELS kept;
  {
    PIXELS view;
    // The 0 for the second resolution becomes 300.
    view.allocate(5, 5, 8, 200, 0);
    kept = view;
  }
  *kept.image_data(4, 4) = 9;
  EXPECT_EQ(kept.get_cimage()->GetPixel(4, 4), 9u);
  EXPECT_EQ(kept.x_resolution(), 200);
  EXPECT_EQ(kept.y_resolution(), 300);
}

}  // namespace
}  // namespace tevk
