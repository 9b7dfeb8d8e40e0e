/*
 * Checks how zones are fitted to their content: text zones shrink to their letters, overlaps are
 * divided, empty zones are deleted and tables take a background colour. The tests set up zones and
 * letters on a page, call one function and read the zones back. Whenever a zone disappears, the
 * letters of later zones must get new zone numbers.
 */
#include "engine/zones/zone_coordinates.h"
#include "engine/zones/table_zone_colours.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/vector_outline.h"
#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

using Rects = std::vector<tagRECT>;

// The letters of "abc" cover {100, 100, 161, 131}, and an inverse zone keeps one pixel more at the
// left and top. Of three stacked parts the one above the letters goes and the others become one,
// whose top stays at 90. Tables and zones with a fixed layout are left alone.
TEST(ZoneCoordinates, TextZonesShrinkToTheirLetters) {
  struct {
    ZONETYPE type;
    Flags<ZoneFlag> flags;
    Rects rects;
    Rects fitted;
  } cases[] = {
      {WT_FLOW, {}, {{50, 50, 500, 300}}, {{100, 100, 161, 131}}},
      {WT_FLOW, ZoneFlag::Inverse, {{50, 50, 500, 300}}, {{99, 99, 161, 131}}},
      {WT_FLOW, ZoneFlag::FixedLayout, {{50, 50, 500, 300}}, {{50, 50, 500, 300}}},
      {WT_TABLE, {}, {{50, 50, 500, 300}}, {{50, 50, 500, 300}}},
      {WT_FLOW, {}, {{50, 50, 500, 90}, {60, 90, 500, 110}, {50, 110, 500, 300}}, {{100, 90, 161, 131}}},
      // Beside the letters a part keeps its width.
      {WT_FLOW, {}, {{50, 100, 180, 131}, {200, 100, 500, 131}}, {{50, 100, 180, 131}, {200, 100, 500, 131}}},
  };
  for (const auto& c : cases) {
    DrawnPage page;
    page.add_zone(c.type, c.rects);
    page.SetOCRZoneZflags(0, c.flags, true);
    page.add_line(100, 100, u"abc");
    EXPECT_EQ(AdjustZoneCoords(page, 0), 0);
    EXPECT_EQ(page.rects_of(0), c.fitted) << c.type << ' ' << c.rects.size();
  }
}

TEST(ZoneCoordinates, OverlapsGoToTheZoneThatReadsThere) {
  DrawnPage page;
  page.add_zone(WT_GRAPHIC, {{300, 100, 600, 300}});
  page.add_zone({100, 100, 400, 131});
  page.add_line(100, 100, u"fifteen letters");
  // Lies wholly inside the text zone, which wins the overlap, so it is deleted and the last text
  // moves from zone 3 to zone 2.
  page.add_zone(WT_GRAPHIC, {{110, 110, 120, 120}});  // nothing of it is left
  page.add_zone({100, 600, 400, 700});
  page.add_line(100, 600, u"end");

  EXPECT_EQ(AdjustZoneCoords(page, 0), 0);
  ASSERT_EQ(page.OCRZoneCount(), 3);
  // The picture loses its upper left corner to the text, and what remains needs two rectangles:
  // one beside the text down to 131 and one below it.
  EXPECT_EQ(page.rects_of(0), (Rects{{400, 100, 600, 131}, {300, 131, 600, 300}}));
  EXPECT_EQ(page.rects_of(1), (Rects{{100, 100, 400, 131}}));
  EXPECT_EQ(page.GetLetters().GetText().back().zone, 2);
}

TEST(ZoneCoordinates, OnlyZonesWithoutLettersAreDeleted) {
  DrawnPage page;
  EXPECT_NE(AdjustZoneCoords(page, 0), 0) << "no zones";
  page.add_zone({100, 100, 400, 200});
  page.add_zone({100, 300, 400, 400});
  page.add_line(100, 300, u"a");
  // Trying the zone with a letter first shows that a refusal changes nothing; deleting zone 0
  // afterwards moves that letter to zone 0.
  EXPECT_FALSE(delete_empty_zone(page, 1));
  EXPECT_TRUE(delete_empty_zone(page, 0));
  EXPECT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.GetLetters().GetText()[0].zone, 0);
}

TEST(ZoneCoordinates, TablesTakeTheColourBehindThem) {
  Palette palette{};
  palette[3 * 7] = 200;
  POLY_VECT area;
  area.set_box({100, 100, 500, 500});
  area.set_color(7);
  DLIST<POLY_BASE> areas;
  areas.append_at_end(&area);

  DrawnPage page;
  page.add_zone(WT_TABLE, {{110, 80, 490, 490}});  // 95 % of it
  // Here 390 of the 490 rows lie on the area, about 80 %, which is too little. For the table above
  // it is 390 of 410.
  page.add_zone(WT_TABLE, {{110, 0, 490, 490}});
  page.add_zone(WT_TABLE, {{110, 110, 490, 490}});
  // A colour the table has already is not replaced by the one behind it.
  page.SetOCRZoneColor(2, kWhite);
  set_tablezone_colors(page, areas, palette);
  EXPECT_EQ(page.OCRZone(0).colour, make_colour(200, 0, 0));
  EXPECT_FALSE(is_defined(page.OCRZone(1).colour));
  EXPECT_EQ(page.OCRZone(2).colour, kWhite);
  areas.remove(&area);
}

}  // namespace
}  // namespace tevk
