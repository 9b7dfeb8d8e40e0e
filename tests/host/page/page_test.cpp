/*
 * Exercises the page object: its zones and frames, the engine data attached to it, and the images
 * that load derives from a scan. Loading may enlarge, turn or straighten the print, so several
 * tests draw a mark at a known place, find it on the loaded page and follow it back to the scan
 * through TransPre2Or or box_on_scan. The handles and regions used here are mere addresses,
 * compared but not read through.
 */
#include "host/page/page.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <optional>
#include <utility>

#include "host/image/depth.h"
#include "host/image/rotate.h"
#include "host/image/shapes/ink_parts.h"
#include "tests/host/image/drawn_image.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

/// Stands for a region of the engine: a page only keeps its address.
POLY_REGN* region_at(char& place) { return reinterpret_cast<POLY_REGN*>(&place); }

CZone zone_at(int left, ZONETYPE type = WT_FLOW) {
  CZone zone;
  zone.type = type;
  zone.SetRect({left, 0, left + 10, 10});
  return zone;
}

TEST(Page, OnlyLivingPagesAreValidHandles) {
  int foreign = 0;
  // The optional lets the page end its life while its old address is still at hand for the check.
  std::optional<CPage> page(std::in_place);
  const void* handle = &*page;
  EXPECT_EQ(CPage::CheckHandle(handle), &*page);
  page.reset();
  EXPECT_EQ(CPage::CheckHandle(handle), nullptr);
  EXPECT_EQ(CPage::CheckHandle(&foreign), nullptr);
  EXPECT_EQ(CPage::CheckHandle(nullptr), nullptr);
}

TEST(Page, ZonesAreFoundByPlaceAndKeepTheirRegions) {
  char first, second;
  CPage page;
  EXPECT_TRUE(page.InsertOCRZone(0, zone_at(100)));
  EXPECT_TRUE(page.InsertOCRZone(1, zone_at(200)));
  page.SetOCRZoneRegion(0, region_at(first));
  page.SetOCRZoneRegion(1, region_at(second));
  EXPECT_FALSE(page.InsertOCRZone(0, CZone())) << "a zone without area";

  // Moves the other zones to 1 and 2, and their regions must move with them.
  page.InsertOCRZone(0, zone_at(50));
  EXPECT_EQ(page.OCRZone(2).region, region_at(second));
  // The zones now start at 200, 100 and 50, so deleting the first one leaves the zone at 100 in
  // front.
  page.SwapOCRZones(0, 2);
  EXPECT_EQ(page.OCRZone(0).region, region_at(second));
  EXPECT_EQ(page.OCRZone(0).bounding_rect().left, 200);
  page.DeleteOCRZone(0);
  EXPECT_EQ(page.OCRZoneCount(), 2);
  EXPECT_EQ(page.OCRZone(0).region, region_at(first));

  page.ForgetRegion(region_at(first));
  EXPECT_EQ(page.OCRZone(0).region, nullptr);
}

TEST(Page, TheEnginesDataGoWithThePageAndCanStillReachIt) {
  char region;
  bool freed = false;
  CPage page;
  page.InsertOCRZone(0, zone_at(0));
  {
    CPage other(page);
    other.SetOCRZoneRegion(0, region_at(region));
    // Runs while the page is being destroyed and still uses its zones, so the page has to free the
    // context before the zones go.
    auto free_context = [&](PPARSE_CONTEXT*) {
      other.ForgetRegion(region_at(region));
      freed = other.OCRZone(0).region == nullptr;
    };
    other.SetEngineContext({reinterpret_cast<PPARSE_CONTEXT*>(&region), free_context});

    // A copy gets the zones but neither context nor regions. Otherwise two pages would free the
    // same context.
    CPage copy(other);
    EXPECT_EQ(copy.GetEngineContext(), nullptr);
    EXPECT_EQ(copy.OCRZone(0).region, nullptr);
    copy.DeleteOCRZone(0);
    EXPECT_EQ(other.OCRZoneCount(), 1);
    EXPECT_FALSE(freed);
  }
  EXPECT_TRUE(freed);
}

TEST(Page, AScanFillsTheImagesThatItsDepthGives) {
  CImage colour(3, 1, 24);
  // Fills the three bytes of the first pixel, which becomes white. The other two pixels are dark
  // and must become ink.
  for (int i = 0; i < 3; ++i) colour.row(0)[i] = 255;
  colour.row(0)[5] = 60;  // a dark blue
  CPage page;
  page.load(colour);
  EXPECT_EQ(page.GetImage(kOriginalImage), nullptr);
  EXPECT_EQ(page.GetImage(kColourImage)->bits_per_pixel(), 24);
  EXPECT_EQ(drawing_of(*page.GetImage(kBilevelImage)), drawing_of(drawn_image({".##"})));
  EXPECT_EQ(page.GetImage(kOcrImage)->GetParentPage(), &page);

  // With 204 dots an inch across and 98 down, a pixel is about twice as high as wide. Square
  // pixels need some 204 rows in place of 98.
  page.load(CImage(200, 98, 1, 204, 98));
  EXPECT_GT(page.GetImage(kBilevelImage)->y_size(), 180) << "a fax gets square pixels";
  // The bottom edge of the enlarged image must still lead back to row 98 of the file.
  EXPECT_NEAR(page.TransPre2Or(F4COORD(0, page.GetImage(kBilevelImage)->y_size())).y, 98, 0.01);

  // Loading a second scan into the same page must also drop the colour image of the first.
  page.load(drawn_image({"#.#"}));
  EXPECT_EQ(page.GetImage(kColourImage), nullptr);
  EXPECT_EQ(drawing_of(*page.GetImage(kOcrImage)), drawing_of(drawn_image({"#.#"})));
  EXPECT_LT(page.GetPdfGraphicsMode(), 0);
}

TEST(Page, PrintIsTurnedUprightAndItsPlaceInTheFileKept) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 24);
  CImage upright(600, 400, 1);
  for (int y = 60; y < 360; y += 40) face.draw(upright, 40, y, U"Small print that is enlarged and turned.");
  upright.SetRect(tagRECT{500, 40, 520, 50});
  for (int turns = 0; turns < 4; ++turns) {
    const CImage scan = to_grey(rotated(upright, turns));
    CPage page;
    page.load(scan);
    EXPECT_EQ((turns + page.GetRotation()) % 4, 0);
    const CImage& ink = *page.GetImage(kOcrImage);
    EXPECT_GT(ink.x_size(), ink.y_size());
    EXPECT_EQ(page.GetImage(kColourImage)->x_size(), ink.x_size());
    EXPECT_EQ(page.box_on_scan({0, 0, ink.x_size(), ink.y_size()}), (tagRECT{0, 0, scan.x_size(), scan.y_size()}));

    // Print this small is enlarged by load, so places on the drawing are scaled before they are
    // looked up on the page.
    const double scale = ink.x_size() / 600.0;
    const auto on_page = [scale](int place) { return static_cast<int>(place * scale); };
    // Lies a few pixels inside the drawn mark, so that rounding cannot push it over the edge.
    const tagRECT mark{on_page(505), on_page(43), on_page(515), on_page(47)};
    EXPECT_EQ(ink.GetPixel(mark.left, mark.top), 1u);
    const tagRECT found = page.box_on_scan(mark);
    // The scan is grey, where ink is 0, while ink on the bilevel page is 1.
    EXPECT_EQ(scan.GetPixel(found.left, found.top), 0u) << turns;
    EXPECT_EQ(scan.GetPixel(found.right - 1, found.bottom - 1), 0u) << turns;
    // A length of 10 comes back as 11: an edge cut to a whole pixel on the page falls between two
    // pixels of the scan, and the box takes in both.
    EXPECT_EQ(std::max(found.width(), found.height()), 11) << turns;
    const F4COORD back = page.TransOr2Pre(page.TransPre2Or({10, 20}));
    EXPECT_NEAR(back.x, 10, 0.01);
    EXPECT_NEAR(back.y, 20, 0.01);
  }
}

TEST(Page, PrintThatLiesAskewIsSetStraightAndItsPlaceInTheFileKept) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 40);
  CImage upright(1000, 600, 1);
  for (int y = 80; y < 560; y += 60) face.draw(upright, 60, y, U"Print on a photograph that lies askew.");
  upright.SetRect(tagRECT{900, 40, 930, 60});
  for (const double angle : {-0.7, 0.3, 1.1, 2.8}) {
    const CImage scan = tilted(to_grey(upright), angle);
    for (const CImage& image : {scan, ImageCutThreshold(scan, 128)}) {
      CPage page;
      // The second argument gives the scan twice the size of the image, so places on the scan come
      // out doubled.
      page.load(image, I2COORD(2 * image.x_size(), 2 * image.y_size()));
      EXPECT_NE(page.GetActSlope(), 0);
      const CImage& ink = *page.GetImage(kOcrImage);
      // The mark lies along the page now, and fills its box.
      const std::vector<InkPart> parts = find_ink_parts(ink);
      // The solid mark has more pixels than a letter of the text, which is how it is found again.
      const auto mark = std::ranges::max_element(parts, {}, &InkPart::pixels);
      // A rectangle that still lay askew would leave the corners of its box empty.
      EXPECT_GT(mark->pixels, 0.85 * mark->box.width() * mark->box.height()) << angle;
      // A corner of the scan that is twice as large.
      const F4COORD centre = page.TransPre2Or(to_box(mark->box).centre());
      // The mark's centre (915, 50) as seen from the page's centre (500, 300), turned by the angle
      // of the scan. The centre of the doubled scan is the size of the image.
      const std::complex<double> from_centre = std::polar(1.0, angle) * std::complex<double>(915 - 500, 50 - 300);
      EXPECT_NEAR(centre.x, image.x_size() + 2 * from_centre.real(), 4) << angle;
      EXPECT_NEAR(centre.y, image.y_size() + 2 * from_centre.imag(), 4) << angle;
      const tagRECT box = page.box_on_scan(mark->box);
      // The box around a turned 30 x 20 rectangle, doubled. At 0.3 this is 2 * (28.7 + 5.9), about
      // 69.
      EXPECT_NEAR(box.width(), 2 * (30 * std::abs(std::cos(angle)) + 20 * std::abs(std::sin(angle))), 8) << angle;
      EXPECT_EQ(page.box_on_scan({0, 0, ink.x_size(), ink.y_size()}),
                (tagRECT{0, 0, 2 * image.x_size(), 2 * image.y_size()}));
    }
  }
}

TEST(Page, FindsTheSmallestFrameAroundAZone) {
  CPage page;
  page.InsertOCRZone(0, zone_at(100));
  EXPECT_EQ(page.GetOCRZoneParentFrameIndex(0), std::nullopt);
  // The tightest frame comes second, so neither the first nor the last one passes by chance.
  for (int margin : {50, 5, 20}) {
    CELL_INFO frame;
    frame.rect = {100 - margin, -margin, 110 + margin, 10 + margin};
    page.AppendFrame(frame);
  }
  EXPECT_EQ(page.GetOCRZoneParentFrameIndex(0), 1);
}

}  // namespace
}  // namespace tevk
