/*
 * Print is blurred by known amounts to try three things: edge_width must grow with the blur and
 * hardly change with contrast, in_focus must bring a blurred scan nearer to the crisp one, and
 * binarise_soft must part letters that binarise_grey lets run together.
 */
#include "host/image/ink/soft_print.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <numeric>

#include "host/image/ink/binarise.h"
#include "host/image/ink/soundness.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(SoftPrintTest, EdgesAreMeasuredWhateverTheirContrast) {
  const CImage page = printed_page(40);
  // The sharpest scan must measure over 0.9, and each blur over 0.4 more than the one before.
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

TEST(SoftPrintTest, BlurIsTakenBack) {
  const CImage page = printed_page(40), crisp = scanned(page, 0), blurred = scanned(page, 1.5);
  const auto distance_to_crisp = [&](const CImage& image) {
    // Adds up how far each pixel is from the crisp one; the images must be of the same size.
    return std::transform_reduce(image.data().begin(), image.data().end(), crisp.data().begin(), int64_t{0},
                                 std::plus(), [](int a, int b) { return std::abs(a - b); });
  };
  EXPECT_FALSE(in_focus(crisp, edge_width(crisp)));
  const std::optional<CImage> focused = in_focus(blurred, edge_width(blurred));
  ASSERT_TRUE(focused);
  EXPECT_LT(distance_to_crisp(*focused), distance_to_crisp(blurred) * 4 / 5);
}

TEST(SoftPrintTest, LettersStayApartAndWhole) {
  const CImage soft = scanned(printed_page(36), 2.3);
  EXPECT_TRUE(soundness(binarise_grey(soft)).runs_together);
  const Soundness parted = soundness(binarise_soft(soft));
  EXPECT_FALSE(parted.runs_together);
  EXPECT_TRUE(parted.is_good());
}

}  // namespace
}  // namespace tevk
