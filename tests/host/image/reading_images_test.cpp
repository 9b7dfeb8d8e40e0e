/*
 * Small print in colour must be enlarged for reading, while large print and bilevel images keep
 * their size. CPage has to agree with images_for_reading on the size of the ink.
 */
#include "host/image/reading_images.h"

#include <gtest/gtest.h>

#include "host/image/depth.h"
#include "host/page/page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

CImage printed_page(int letters) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", letters);
  CImage page(40 * letters, 20 * letters, 1);
  for (int y = 2 * letters; y < 18 * letters; y += 2 * letters) {
    face.draw(page, letters, y, U"A page that is printed in one size for all to read.");
  }
  return page;
}

TEST(ReadingImagesTest, SmallPrintIsEnlarged) {
  const CImage small = to_colour(printed_page(24));
  const ReadingImages images = images_for_reading(small);
  EXPECT_GT(images.ink.x_size(), 3 * small.x_size() / 2);
  // images_for_reading leaves the colours at the size of the scan; CPage brings its colour image
  // to the size of the ink, as checked below.
  EXPECT_EQ(images.colour.x_size(), small.x_size());

  CPage page;
  page.load(small);
  EXPECT_EQ(page.GetOriginalSize(), I2COORD(small.x_size(), small.y_size()));
  EXPECT_EQ(page.GetImage(kOcrImage)->x_size(), images.ink.x_size());
  EXPECT_EQ(page.GetImage(kColourImage)->x_size(), images.ink.x_size()) << "all images lie on the same pixels";
}

TEST(ReadingImagesTest, OtherScansKeepTheirSize) {
  const CImage large = to_grey(printed_page(50));
  EXPECT_EQ(images_for_reading(large).ink.x_size(), large.x_size());
  const CImage bilevel = printed_page(24);
  const ReadingImages images = images_for_reading(bilevel);
  EXPECT_EQ(images.ink.x_size(), bilevel.x_size());
  // A bilevel scan has no colours to hand on.
  EXPECT_TRUE(images.colour.is_empty());
}

}  // namespace
}  // namespace tevk
