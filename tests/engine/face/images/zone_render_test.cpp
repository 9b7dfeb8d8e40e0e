/*
 * Checks that rendering the OCR image wipes print that no longer has a zone and keeps the rest.
 * Two lines of text give two zones, one of which is deleted; ink is then counted in the upper and
 * lower halves of the page.
 */
#include <gtest/gtest.h>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/params/pipeline.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

int ink_in(const CPage& page, const tagRECT& area) {
  int pixels = 0;
  for (int y = area.top; y < area.bottom; ++y) {
    for (int x = area.left; x < area.right; ++x) pixels += page.GetImage(kOcrImage)->GetPixel(x, y) != 0;
  }
  return pixels;
}

TEST(RenderOcrImage, KeepsWhatStandsInZones) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  CImage image(1500, 900, 1);
  face.draw(image, 150, 150, U"Some words stand at the top of this page");
  face.draw(image, 150, 750, U"and others are found at its bottom edge.");
  CPage page;
  page.load(std::move(image));
  const tagRECT top{0, 0, 1500, 450}, bottom{0, 450, 1500, 900};
  // Counted before any step has touched the image, as the measure for later.
  const int ink_above = ink_in(page, top);
  ASSERT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
  ASSERT_EQ(page.OCRZoneCount(), 2);
  page.DeleteOCRZone(1);

  // This call comes first, while the ink below is still there: it drops the region without a zone
  // but no pixels.
  EXPECT_EQ(RenderOCRImage(&page, 1), 0);
  EXPECT_EQ(page.GetEngineContext()->text_regions.size(), 1u);
  EXPECT_GT(ink_in(page, bottom), 0) << "only regions are dropped";
  for (int method : {0, 1}) {
    // A global setting; both methods must give the same result.
    zconv_rendering_method = method;
    EXPECT_EQ(RenderOCRImage(&page, 0), 0);
    EXPECT_EQ(ink_in(page, top), ink_above) << method;
    EXPECT_EQ(ink_in(page, bottom), 0) << method;
  }
}

}  // namespace
}  // namespace tevk
