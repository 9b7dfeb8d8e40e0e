/*
 * Checks when a title rectangle gets a zone of its own, depending on the user zone beside it and
 * on the TitlePlace asked for.
 */
#include "engine/zones/titles.h"

#include <gtest/gtest.h>

#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

// Within zones, the title must lie in an automatic one; a text zone takes it already. With
// anywhere, a zone that covers part of the title, 50 to 400 of 100 to 500, is enough to refuse it.
TEST(Titles, GetZonesWhereNothingElseLies) {
  constexpr tagRECT kTitle{100, 100, 500, 200};
  const struct {
    ZONETYPE type;
    tagRECT user_zone;
    TitlePlace place;
    int zones;
  } cases[] = {{WT_AUTO, {50, 50, 600, 600}, TitlePlace::in_zones, 1},
               {WT_FLOW, {50, 50, 600, 600}, TitlePlace::in_zones, 0},
               {WT_AUTO, {50, 50, 400, 600}, TitlePlace::anywhere, 0},
               {WT_FLOW, {50, 300, 600, 600}, TitlePlace::anywhere, 1},
               {WT_AUTO, {50, 300, 600, 600}, TitlePlace::in_zones, 0}};
  for (const auto& [type, user_zone, place, zones] : cases) {
    DrawnPage page;
    CZone zone;
    zone.type = type;
    zone.SetRect(user_zone);
    page.InsertUserZone(0, zone);
    insert_title_zones(page, place, std::span(&kTitle, 1));
    ASSERT_EQ(page.OCRZoneCount(), zones) << user_zone.right;
    // The new zone has a margin of one pixel around the title.
    for (int i = 0; i < zones; ++i) EXPECT_EQ(page.rects_of(i), (std::vector<tagRECT>{{99, 99, 501, 201}}));
  }
}

}  // namespace
}  // namespace tevk
