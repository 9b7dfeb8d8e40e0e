/*
 * Checks how zones drawn by the user and zones already found are turned into a tree of regions.
 * The fixture loads a page of 1000 by 1000 pixels; mark adds user zones and find adds found ones,
 * both before AddUserAndGridZones builds the tree. The order of the mark calls matters, since a
 * region carries the index of its user zone and region_of looks it up by that. The last test needs
 * no tree and hands its regions straight to validate_table_zones.
 */
#include "engine/face/locate/user_zones.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

class UserZones : public testing::Test {
 protected:
  UserZones() { page.load(CImage(1000, 1000, 1)); }
  ~UserZones() override { delete_poly_list(tree); }

  static CZone zone_of(ZONETYPE type, const std::vector<tagRECT>& rects) {
    CZone zone;
    zone.type = type;
    zone.SetRects(rects);
    return zone;
  }
  void mark(ZONETYPE type, const std::vector<tagRECT>& rects) {
    page.InsertUserZone(page.UserZoneCount(), zone_of(type, rects));
  }
  void find(const CZone& zone) { page.InsertOCRZone(page.OCRZoneCount(), zone); }

  const POLY_REGN& root() const { return *as_region(tree.front()); }
  /// The region of a user zone below a node; null for none.
  static const POLY_REGN* region_of(const POLY_BASE& node, int user_zone) {
    // Looks at direct children alone, so a nested zone takes one call for each level.
    for (const POLY_BASE* child : node.children) {
      if (as_region(child)->user_zone == user_zone) return as_region(child);
    }
    return nullptr;
  }

  CPage page;
  DLIST<POLY_BASE> tree;
};

TEST_F(UserZones, TellWhatMayBeFoundInTheirRegions) {
  using enum Hint;
  struct {
    ZONETYPE zone;
    REGION_TYPE region;
    Hint text, table, graphic;
  } cases[] = {
      {WT_FLOW, TEXT_REGN, yes, no, no},
      {WT_GRAPHIC, GRAPHIC_REGN, no, no, yes},
      {ZONETYPE{130}, GRAPHIC_REGN, no, no, yes},
      {WT_AUTO, CONT_REGN, undecided, undecided, undecided},
      {WT_IGNORE, NOISE_REGN, no, no, no},
      {WT_VERTTEXT, TEXT_REGN, yes, no, no},
      {WT_LEFTTEXT, NOISE_REGN, no, no, no},
  };
  for (int left = 0; const auto& c : cases) {
    // The zones are 90 wide and start 100 apart (0 to 90, 100 to 190 and so on), so none touches
    // or holds another and all hang on the root. Case i becomes user zone i.
    mark(c.zone, {{left, 0, left + 90, 90}});
    left += 100;
  }
  AddUserAndGridZones(page, tree, kUserZonesDescriptor, false);
  ASSERT_EQ(tree.size(), 1u);
  EXPECT_EQ(root().text_hint(), no);
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const POLY_REGN* region = region_of(root(), i);
    ASSERT_NE(region, nullptr) << i;
    EXPECT_EQ(region->region_type, cases[i].region) << i;
    EXPECT_EQ(region->text_hint(), cases[i].text) << i;
    EXPECT_EQ(region->table_hint(), cases[i].table) << i;
    EXPECT_EQ(region->graphic_hint(), cases[i].graphic) << i;
  }
  ASSERT_EQ(page.OCRZoneCount(), 1) << "only text that runs up or down has its zone already";
  EXPECT_EQ(page.OCRZone(0).type, WT_LEFTTEXT);
  // The found zone stores the index of its user zone, which must lead back to the very region it
  // points at.
  EXPECT_EQ(page.OCRZone(0).region, region_of(root(), page.OCRZone(0).user_zone_index));
}

// Nesting follows the areas and not the order of marking: zone 1 lies in zone 2, which was marked
// later, and zone 2 lies in zone 0. The graphic zone 3 hangs on the root although it lies inside
// zone 1.
TEST_F(UserZones, HangWhereTheyLieOnThePage) {
  mark(WT_AUTO, {{0, 0, 1000, 1000}});
  mark(WT_IGNORE, {{100, 100, 200, 200}});
  mark(WT_IGNORE, {{50, 50, 300, 300}});
  mark(WT_GRAPHIC, {{110, 110, 120, 120}});
  mark(WT_FLOW, {{400, 400, 600, 500}, {400, 500, 500, 600}});
  mark(WT_FLOW, {{900, 900, 1001, 950}});
  AddUserAndGridZones(page, tree, kAutomaticDescriptor, false);
  const POLY_REGN* whole = region_of(root(), 0);
  ASSERT_TRUE(whole && region_of(*whole, 2) && region_of(*region_of(*whole, 2), 1));
  EXPECT_NE(region_of(root(), 3), nullptr);
  ASSERT_NE(region_of(root(), 4), nullptr);
  // The two rectangles form an L with the corners (400,400), (600,400), (600,500), (500,500),
  // (500,600) and (400,600), hence six steps.
  EXPECT_EQ(region_of(root(), 4)->step_count, 6);
  // Zones 0, 3 and 4 are the three children. Zone 5 ends at x = 1001 on a page 1000 wide and gets
  // no region here.
  EXPECT_EQ(root().children.size(), 3u) << "what reaches over the page's edge doesn't count";
}

TEST_F(UserZones, TakeOverZonesThatWereFoundInThem) {
  mark(WT_AUTO, {{0, 0, 500, 500}});
  CZone text = zone_of(WT_FLOW, {{10, 10, 200, 50}});
  // This zone names user zone 0 as its own and is the one that goes. The table lies in the same
  // area without naming it, and stays with a region of its own.
  text.user_zone_index = 0;
  find(text);
  find(zone_of(WT_TABLE, {{10, 100, 200, 300}}));
  CZone by_others = zone_of(WT_FLOW, {{600, 600, 700, 700}});
  // With this field set, the zone stays on the page and its area becomes a noise region.
  by_others.filling = 3;
  find(by_others);
  AddUserAndGridZones(page, tree, kAutomaticDescriptor, false);
  ASSERT_EQ(page.OCRZoneCount(), 2) << "the block found there will make the text zone again";
  EXPECT_EQ(page.OCRZone(0).region->region_type, TABLE_REGN);
  EXPECT_EQ(page.OCRZone(1).region->region_type, NOISE_REGN);
}

TEST_F(UserZones, StayClosedWhenZonesAreKept) {
  mark(WT_FLOW, {{0, 0, 500, 500}});
  find(zone_of(WT_FLOW, {{10, 10, 200, 50}}));
  // The last argument asks to keep the zones. The root then takes no more text but stays undecided
  // about graphics, and its one child is the region that the found zone points to.
  AddUserAndGridZones(page, tree, kAutomaticDescriptor, true);
  EXPECT_EQ(root().text_hint(), Hint::no);
  EXPECT_EQ(root().graphic_hint(), Hint::undecided);
  ASSERT_EQ(root().children.size(), 1u);
  const POLY_REGN& region = *as_region(root().children.front());
  EXPECT_EQ(region.region_type, NOISE_REGN);
  EXPECT_TRUE(region.test_flags(RegionFlag::keep));
  EXPECT_EQ(page.OCRZone(0).region, &region);
}

TEST_F(UserZones, TablesWithAPictureInThemAreNone) {
  POLY_REGN picture;
  picture.region_type = PICTURE_REGN;
  picture.set_box({20, 20, 40, 40});
  ISLIST<POLY_REGN> regions;
  // The picture lives on the stack; the list merely links to it.
  regions.append_at_end(&picture);
  CZone marked = zone_of(WT_TABLE, {{0, 0, 100, 100}});
  // The first two tables cover the same area and both hold the whole picture, 20 to 40 each way.
  // The flag is what lets the first one stay while the second is dropped.
  marked.Zflags.set(ZoneFlag::User);
  find(marked);
  find(zone_of(WT_TABLE, {{0, 0, 100, 100}}));
  // Starts at x = 30 and so cuts through the picture instead of holding it, which isn't enough to
  // drop the table.
  find(zone_of(WT_TABLE, {{30, 0, 100, 100}}));
  validate_table_zones(page, regions);
  ASSERT_EQ(page.OCRZoneCount(), 2);
  EXPECT_EQ(page.OCRZone(1).bounding_rect().left, 30);
}

}  // namespace
}  // namespace tevk
