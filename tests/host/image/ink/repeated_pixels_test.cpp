/*
 * Scans of a printed page, grey and in colour, are enlarged by GetImageArea, and
 * without_repeated_pixels must find their own size and resolution again. Scans that weren't
 * enlarged in this way, or in one direction only, must keep their size.
 */
#include "host/image/ink/repeated_pixels.h"

#include <gtest/gtest.h>

#include "host/image/scale.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(RepeatedPixelsTest, EnlargedScansGetTheirOwnSizeBack) {
  const CImage grey = scanned(printed_page(20), 0.7);
  for (const CImage& scan : {grey, to_colour(grey)}) {
    for (const double factor : {2.0, 3.5, 4.4}) {
      // Sizes are cut to whole pixels, so the true factor may lie a little under the one named.
      const I2COORD size(static_cast<int>(scan.x_size() * factor), static_cast<int>(scan.y_size() * factor));
      const CImage own = without_repeated_pixels(GetImageArea(scan, {}, size));
      // Blank margins may be off by a pixel or two.
      EXPECT_NEAR(own.x_size(), scan.x_size(), 2) << factor;
      EXPECT_NEAR(own.y_size(), scan.y_size(), 2) << factor;
      EXPECT_NEAR(own.x_resolution(), scan.x_resolution(), 3) << factor;
    }
  }
}

TEST(RepeatedPixelsTest, OtherScansStayAsTheyAre) {
  const CImage scan = scanned(printed_page(20), 0.7);
  EXPECT_EQ(without_repeated_pixels(scan).x_size(), scan.x_size());
  const CImage smooth = enlarged(scan, 3);
  EXPECT_EQ(without_repeated_pixels(smooth).x_size(), smooth.x_size());
  const CImage only_rows = GetImageArea(scan, {}, I2COORD(scan.x_size(), 3 * scan.y_size()));
  EXPECT_EQ(without_repeated_pixels(only_rows).y_size(), only_rows.y_size());
}

}  // namespace
}  // namespace tevk
