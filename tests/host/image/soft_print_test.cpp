/*
 * Blurs clean print by known amounts, checks that edge_width grows with the blur but hardly
 * changes with the contrast, and that binarise_soft separates letters that a plain cut runs
 * together.
 */
#include "host/image/soft_print.h"

#include <gtest/gtest.h>

#include "host/image/binarise.h"
#include "host/image/soundness.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(SoftPrintTest, EdgesAreMeasuredWhateverTheirContrast) {
  const CImage page = printed_page(40);
  // The first width must exceed 0.9, and a further step of blur must add more than 0.4.
  double last = 0.5;
  for (const double blur : {0.0, 1.0, 2.0}) {
    const CImage scan = scanned(page, blur);
    const double width = edge_width(scan);
    EXPECT_GT(width, last + 0.4) << blur;
    EXPECT_NEAR(edge_width(scanned(page, blur, 0.3)), width, 0.2) << blur;
    EXPECT_LE(edge_width(sharpened(scan)), width) << blur;
    last = width;
  }
  EXPECT_EQ(edge_width(CImage(100, 100, 8)), 0);
}

TEST(SoftPrintTest, LettersStayApartAndWhole) {
  const CImage soft = scanned(printed_page(36), 2.3);
  // Shows that the blur is strong enough for the test to mean something.
  EXPECT_TRUE(soundness(binarise_grey(soft)).runs_together);
  const Soundness parted = soundness(binarise_soft(soft));
  EXPECT_FALSE(parted.runs_together);
  EXPECT_TRUE(parted.is_good);
}

}  // namespace
}  // namespace tevk
