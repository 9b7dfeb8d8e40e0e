#include "engine/zones/titles.h"

#include <gtest/gtest.h>

#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

TEST(Titles, BecomeZonesWhereNoneStand) {
  struct {
    tagRECT title;
    ZONETYPE user_zone;
    bool is_inserted;
  } cases[] = {{{100, 100, 400, 150}, WT_AUTO, true},
               {{100, 100, 400, 150}, WT_FLOW, false},
               {{100, 100, 600, 150}, WT_AUTO, false},  // crosses the user's zone
               {{600, 100, 900, 150}, WT_FLOW, true},
               {{100, 350, 400, 450}, WT_AUTO, false}};
  for (const auto& c : cases) {
    DrawnPage page;
    CZone zone;
    zone.type = c.user_zone;
    zone.SetRect({50, 50, 500, 500});
    page.InsertUserZone(0, zone);
    page.add_zone({50, 400, 500, 500});
    insert_title_zones(page, {c.title});
    ASSERT_EQ(page.OCRZoneCount(), c.is_inserted ? 2 : 1) << c.title.left << ' ' << c.user_zone;
    if (c.is_inserted) {
      EXPECT_EQ(page.rects_of(1)[0].left, c.title.left - 1);
    }
  }
}

}  // namespace
}  // namespace tevk
