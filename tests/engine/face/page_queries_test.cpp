/*
 * Asks the exported page queries about an engine context that is filled by hand, so no page has to
 * be parsed. The fixture attaches an empty context to a small page; the tests append regions to
 * its margins or its tree and then call the query. The last test also follows what happens to a
 * zone when its region, and then the whole context, goes away.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/model/codes/page_languages.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

class PageQueries : public testing::Test {
 protected:
  PageQueries() {
    page.load(drawn_image({"#"}));
    page.SetEngineContext(std::make_shared<PPARSE_CONTEXT>(page, kAutomaticDescriptor, 0, ProgressListener{}));
  }
  // Works only while the page has a context, so not after FreeVornaData.
  PPARSE_CONTEXT& data() { return *page.GetEngineContext(); }

  static POLY_REGN* new_region(REGION_TYPE type, const I2BOX& box) {
    auto* region = new POLY_REGN;
    region->region_type = type;
    region->set_box(box);
    return region;
  }

  CPage page;
};

// Noise regions are what counts as margins: a text region alone gives an error, one noise region
// gives its box, and a second one makes the answer ambiguous and an error again.
TEST_F(PageQueries, MarginsAreKnownWhenThereIsOneArea) {
  tagRECT area;
  data().margins.append_at_end(new_region(TEXT_REGN, {1, 2, 3, 4}));
  EXPECT_EQ(GetMargins(&page, &area), kErrEngine);
  data().margins.append_at_end(new_region(NOISE_REGN, {10, 20, 30, 40}));
  EXPECT_EQ(GetMargins(&page, &area), 0);
  EXPECT_EQ(area, (tagRECT{10, 20, 30, 40}));
  data().margins.append_at_end(new_region(NOISE_REGN, {10, 20, 30, 40}));
  EXPECT_EQ(GetMargins(&page, &area), kErrEngine);
}

TEST_F(PageQueries, FramesAreFoundInsideOtherRegions) {
  POLY_REGN* text = new_region(TEXT_REGN, {0, 0, 90, 90});
  POLY_REGN* outer = new_region(BOX_REGN, {10, 10, 80, 80});
  data().tree.append_at_end(text);
  data().tree.append_at_end(new_region(BOX_REGN, {100, 0, 110, 9}));
  text->add_child(outer);
  outer->add_child(new_region(BOX_REGN, {20, 20, 30, 30}));

  std::vector<int> lefts;
  auto note = [](CELL_INFO* frame, void* context) {
    static_cast<std::vector<int>*>(context)->push_back(frame->rect.left);
    return 1;
  };
  EXPECT_EQ(GetFrames(&page, note, &lefts), 0);
  // The walk goes into a region's children before its next sibling, so the frames at 10 and 20
  // come before the one at 100, though that one stands at the top of the tree.
  EXPECT_EQ(lefts, (std::vector<int>{10, 20, 100}));
}

TEST_F(PageQueries, LinesAreCountedInTextZonesAsLongAsTheirRegionLives) {
  CZone zone;
  zone.SetRect({0, 0, 10, 10});
  page.InsertOCRZone(0, zone);
  // The zone has no region yet. The same -1 answers an index out of range and a zone that isn't
  // text.
  EXPECT_EQ(GetLineNumber(&page, 0), -1);

  POLY_REGN* region = new_region(TEXT_REGN, {0, 0, 10, 10});
  region->text_lines.append_at_end(new TEXT_LINE);
  data().tree.append_at_end(region);
  page.SetOCRZoneRegion(0, region);
  EXPECT_EQ(GetLineNumber(&page, 0), 1);
  EXPECT_EQ(GetLineNumber(&page, 1), -1);
  EXPECT_EQ(GetLineNumber(&page, -1), -1);
  page.SetOCRZoneType(0, WT_GRAPHIC);
  EXPECT_EQ(GetLineNumber(&page, 0), -1);
  page.SetOCRZoneType(0, WT_FLOW);

  // The page is made current before the region dies; afterwards the zone's pointer has to be null
  // and not left dangling.
  set_current_page(&page);
  // Unlinked first, or the tree would keep a pointer to a deleted region.
  data().tree.remove(region);
  delete region;
  EXPECT_EQ(page.OCRZone(0).region, nullptr);
  EXPECT_EQ(GetLineNumber(&page, 0), -1);
  EXPECT_EQ(FreeVornaData(&page, 0), 0);
  EXPECT_EQ(page.GetEngineContext(), nullptr);
}

}  // namespace
}  // namespace tevk
