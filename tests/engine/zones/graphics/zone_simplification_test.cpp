/*
 * Checks that graphic zones are reduced to plain rectangles that fit with text, user zones, frames
 * and lines. SimplifyZones rewrites the zones of the page, which renumbers them, so the tests look
 * at the graphics through graphics_on and follow the letters by their zone numbers. The last test
 * calls simplify_rects directly with many random rectangles.
 */
#include "engine/zones/graphics/zone_simplification.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/model/regions/rect_area.h"
#include "engine/zones/graphics/simplify_rects.h"
#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

using Rects = std::vector<tagRECT>;

/// The rectangles of all graphic zones.
std::vector<Rects> graphics_on(const DrawnPage& page) {
  // Zones of other types are skipped, so an index in the result is not the zone's number on the
  // page.
  std::vector<Rects> zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).type == WT_GRAPHIC) zones.push_back(page.rects_of(i));
  }
  return zones;
}

// A gap of 20 between two halves is closed, while one of 300 keeps the pictures apart. Where text
// begins at 380 the picture ends at 373, seven pixels above it.
TEST(ZoneSimplification, GivesPicturesPlainShapes) {
  struct {
    const char* what;
    Rects graphics;
    Rects text;
    std::vector<Rects> zones;
  } cases[] = {
      {"one", {{100, 100, 400, 400}}, {}, {{{100, 100, 400, 400}}}},
      {"one in another", {{100, 100, 400, 400}, {200, 200, 300, 300}}, {}, {{{100, 100, 400, 400}}}},
      {"the halves of one", {{100, 100, 250, 400}, {270, 100, 400, 400}}, {}, {{{100, 100, 400, 400}}}},
      {"far from each other",
       {{100, 100, 300, 300}, {600, 100, 900, 300}},
       {},
       {{{100, 100, 300, 300}}, {{600, 100, 900, 300}}}},
      {"text over its lower end", {{100, 100, 400, 400}}, {{100, 380, 400, 450}}, {{{100, 100, 400, 373}}}},
  };
  for (const auto& c : cases) {
    DrawnPage page;
    for (const tagRECT& rect : c.text) page.add_zone(rect);
    for (const tagRECT& rect : c.graphics) page.add_zone(WT_GRAPHIC, {rect});
    page.add_zone({50, 900, 900, 950});  // without other zones the page would be one picture
    SimplifyZones(page);
    EXPECT_EQ(graphics_on(page), c.zones) << c.what;
  }
}

TEST(ZoneSimplification, LeavesZonesOfTheUser) {
  DrawnPage page;
  page.add_zone(WT_GRAPHIC, {{100, 100, 250, 400}});
  // The flag keeps the picture from being joined with its neighbour, though the gap between them
  // is just 20, as with the halves above.
  page.SetOCRZoneZflags(0, ZoneFlag::User, true);
  page.add_zone(WT_GRAPHIC, {{270, 100, 600, 400}});
  page.add_zone({50, 900, 900, 950});
  page.add_line(50, 900, u"text");
  SimplifyZones(page);
  ASSERT_EQ(page.OCRZoneCount(), 3);
  EXPECT_EQ(page.rects_of(0), (Rects{{100, 100, 250, 400}}));
  // The text zone was added third but ends up as zone 1, ahead of the other picture. Its letters
  // must be renumbered with it.
  EXPECT_EQ(page.GetLetters().GetText()[0].zone, 1);
}

// The graphic covers 180 x 360 of 400 x 400, about 40 %, and that is enough. The picture takes the
// inside of the frame, one pixel in from each side, and the frame itself goes.
TEST(ZoneSimplification, AFrameFullOfGraphicsIsAPicture) {
  DrawnPage page;
  page.add_zone(WT_GRAPHIC, {{120, 120, 300, 480}});
  page.add_zone({50, 900, 900, 950});
  CELL_INFO frame;
  frame.rect = {100, 100, 500, 500};
  page.AppendFrame(frame);
  page.AppendLine(line_between(50, 300, 900, 300));
  SimplifyZones(page);
  EXPECT_EQ(page.FrameCount(), 0);
  EXPECT_EQ(graphics_on(page), (std::vector<Rects>{{{101, 101, 499, 499}}}));
  ASSERT_EQ(page.LineCount(), 1);
  // The line is cut at the new picture. To the right 499 to 900 remains; the piece on the left,
  // from 50 to 101, is dropped.
  EXPECT_EQ(page.Line(0).x1, 499);
}

TEST(ZoneSimplification, OnPdfPagesJoinsWhatOverlaps) {
  DrawnPage page;
  page.Attach(kOriginalImage, std::make_unique<CImage>(1000, 1000, 8));
  page.add_zone(WT_GRAPHIC, {{100, 100, 300, 300}});
  page.add_line(120, 120, u"A");  // the caller made a picture of text
  page.add_zone({50, 900, 900, 950});
  // Overlaps the first picture from 200 to 300, so the two are joined. Its second part is a strip
  // 3 high, which doesn't reach the result: that ends at 400, not 403.
  page.add_zone(WT_GRAPHIC, {{100, 200, 300, 400}, {100, 400, 200, 403}});
  SimplifyZones(page);
  EXPECT_EQ(page.OCRZone(0).type, WT_FLOW);
  EXPECT_EQ(graphics_on(page), (std::vector<Rects>{{{100, 100, 300, 400}}}));
  // The letter lay in the picture and goes with it; the text zone is now zone 0.
  EXPECT_TRUE(page.GetLetters().empty());
}

TEST(ZoneSimplification, ManyGraphicsNeverOverlapAndKeepInside) {
  // The seed is fixed and the standard defines the engine's output, so each run tests the same
  // rectangles.
  std::mt19937 random(1);
  Rects rects;
  const auto at = [&random](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
  for (int i = 0; i < 300; ++i) {
    const int left = at(2000), top = at(2000);
    rects.push_back({left, top, left + 1 + at(200), top + 1 + at(200)});
  }
  const Rects simple = simplify_rects(rects, {{}, 300, 300, false});
  int64_t overlap = 0;
  for (size_t i = 0; i < simple.size(); ++i) {
    // The largest right side possible is 1999 + 1 + 199 = 2199, so anything beyond 2200 would have
    // grown out of the input.
    EXPECT_TRUE(simple[i].left >= 0 && simple[i].right <= 2200 && !simple[i].is_empty());
    for (size_t j = i + 1; j < simple.size(); ++j) overlap += rect_overlap_area(simple[i], simple[j]);
  }
  EXPECT_EQ(overlap, 0);
}

}  // namespace
}  // namespace tevk
