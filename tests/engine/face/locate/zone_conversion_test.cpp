/*
 * Feeds hand-made regions to convert_blocks_to_zones and checks the zones that appear on the page.
 * A region made by add sits in two places: the tree, or a parent in it, owns it, while the text or
 * other list links to it as input for convert. Regions and user zones must therefore be set up
 * before convert is called. Found zones stay on the page between calls unless a test frees them.
 */
#include "engine/face/locate/zone_conversion.h"

#include <gtest/gtest.h>

#include "engine/model/regions/region.h"
#include "host/base/settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

class ZoneConversion : public testing::Test {
 protected:
  ZoneConversion() { page.load(CImage(1000, 1000, 1)); }
  ~ZoneConversion() override { delete_poly_list(tree); }

  // A child goes into the text or other list just like a region at the top, so convert is handed
  // nested blocks directly. The reference stays good until the fixture frees the tree.
  POLY_REGN& add(REGION_TYPE type, const I2BOX& box, POLY_REGN* parent = nullptr) {
    auto* region = new POLY_REGN;
    region->region_type = type;
    region->set_box(box);
    if (parent) {
      parent->add_child(region);
    } else {
      tree.append_at_end(region);
    }
    (type == TEXT_REGN ? text : other).append_at_end(region);
    return *region;
  }
  // Returns the index of the new user zone, which is what a region's user_zone field holds.
  int mark(ZONETYPE type) {
    CZone zone;
    zone.type = type;
    zone.SetRect({0, 0, 500, 500});
    page.InsertUserZone(page.UserZoneCount(), zone);
    return page.UserZoneCount() - 1;
  }
  void convert(bool text_in_tables = false) {
    Palette palette{};
    // A palette entry takes three bytes, so colour 7 starts at byte 21. Its first component is
    // 0x12 and the other two stay 0.
    palette[3 * 7] = 0x12;
    EXPECT_EQ(convert_blocks_to_zones(page, {text, other, &palette, kAutomaticDescriptor, 0, text_in_tables}), 0);
  }

  CPage page;
  DLIST<POLY_BASE> tree;
  ISLIST<POLY_REGN> text;
  ISLIST<POLY_REGN> other;
};

TEST_F(ZoneConversion, ZonesKnowWhatTheirRegionsKnow) {
  POLY_REGN& region = add(TEXT_REGN, {10, 20, 110, 60});
  region.set_flags(Flags(RegionFlag::inverse) | RegionFlag::protected_zone | RegionFlag::cell, true);
  region.order_index = 4;
  region.zone_field = 3;
  region.set_color(7);
  // Held in a named local so that the setting is still in force when convert runs.
  const SettingsOverride keep_colours({{"Kernel.Img.RetainColor", "1"}});
  convert();
  ASSERT_EQ(page.OCRZoneCount(), 1);
  const CZone& zone = page.OCRZone(0);
  EXPECT_EQ(zone.type, WT_FLOW);
  EXPECT_EQ(zone.region, &region);
  EXPECT_EQ(zone.bounding_rect(), (tagRECT{10, 20, 110, 60}));
  EXPECT_EQ(zone.Zflags, Flags(ZoneFlag::Inverse) | ZoneFlag::Protected | ZoneFlag::Cell);
  EXPECT_EQ(zone.order, 4);
  EXPECT_EQ(zone.section, 3);
  EXPECT_EQ(zone.colour, make_colour(0x12, 0, 0));
}

TEST_F(ZoneConversion, BlocksInAUserZoneBelongToIt) {
  struct {
    ZONETYPE type;
    int zones;
    bool is_the_users;
  } cases[] = {{WT_FLOW, 1, true}, {WT_AUTO, 1, false}, {WT_TABLE, 0, false}, {WT_FORM, 1, true}};
  for (const auto& c : cases) {
    page.FreeOCRZoneBuffer();
    // Unlinks the text of the last turn without deleting it, as the tree still owns it.
    text.shallow_clear();
    POLY_REGN& drawn = add(CONT_REGN, {0, 0, 500, 500});
    // Takes the drawn region out of the input again, which leaves the text block as the one block
    // to convert. It still counts as that block's parent.
    other.shallow_clear();
    // User zones pile up over the turns, so the index runs from 0 to 3, and the order expected
    // below runs with it.
    drawn.user_zone = mark(c.type);
    add(TEXT_REGN, {10, 20, 110, 60}, &drawn);
    convert();
    ASSERT_EQ(page.OCRZoneCount(), c.zones) << c.type;
    if (c.zones == 0) continue;
    EXPECT_EQ(page.OCRZone(0).user_zone_index, drawn.user_zone);
    EXPECT_EQ(page.OCRZone(0).order, drawn.user_zone);
    EXPECT_EQ(page.OCRZone(0).Zflags.has(ZoneFlag::User), c.is_the_users);
    // The zone keeps the block's own box; the user's zone would reach to 500.
    EXPECT_EQ(page.OCRZone(0).bounding_rect().right, 110);
  }
}

TEST_F(ZoneConversion, TextInTablesGetsZonesWhenTextIsSure) {
  POLY_REGN& table = add(TABLE_REGN, {0, 0, 500, 500});
  add(TEXT_REGN, {10, 20, 110, 60}, &table);
  convert();
  EXPECT_EQ(page.OCRZoneCount(), 0);
  // The first call left no zones, so the one counted next comes from this call.
  convert(true);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_TRUE(page.OCRZone(0).Zflags.has(ZoneFlag::SureText));
}

// Boxes are cut to the page of 1000 by 1000: {-20, 10, 50, 1100} becomes {0, 10, 50, 1000}. Right
// edges are exclusive, so a block that starts at x = 1000 has nothing left and gets no zone, and
// neither does one with an empty box.
TEST_F(ZoneConversion, ZonesLieOnThePage) {
  add(TEXT_REGN, {-20, 10, 50, 1100});
  add(TEXT_REGN, {1000, 10, 1020, 20});
  add(TEXT_REGN, {10, 10, 20, 20}).box = I2BOX();
  add(PICTURE_REGN, {900, 900, 1100, 1100});
  add(GRAPHIC_REGN, {1000, 900, 1100, 1100});
  convert();
  ASSERT_EQ(page.OCRZoneCount(), 2);
  EXPECT_EQ(page.OCRZone(0).bounding_rect(), (tagRECT{0, 10, 50, 1000}));
  EXPECT_EQ(page.OCRZone(1).bounding_rect(), (tagRECT{900, 900, 1000, 1000}));
}

TEST_F(ZoneConversion, ZonesStandInTheOrderOfTheBlocksWithPicturesLast) {
  const SettingsOverride vertical_text_stays_a_picture({{"Kernel.Decomp.FindRotatedText", "0"}});
  add(PICTURE_REGN, {0, 0, 10, 10}).set_flags(RegionFlag::vertical_text, true);
  // The list numbers run against the order of adding: the block at top 40 has number 1 and comes
  // first, the one at top 20 second. The picture was added before both and still ends up last.
  add(TEXT_REGN, {0, 20, 10, 30}).list_number = 2;
  add(TEXT_REGN, {0, 40, 10, 50}).list_number = 1;
  convert();
  ASSERT_EQ(page.OCRZoneCount(), 3);
  EXPECT_EQ(page.OCRZone(0).bounding_rect().top, 40);
  EXPECT_EQ(page.OCRZone(1).bounding_rect().top, 20);
  EXPECT_EQ(page.OCRZone(2).type, WT_GRAPHIC);
  EXPECT_TRUE(page.OCRZone(2).Zflags.has(ZoneFlag::Vertical));
  EXPECT_EQ(page.OCRZone(2).region, nullptr);
}

TEST_F(ZoneConversion, ZonesOfTextThatRunsUpKeepTheirPlaceAndGetTheirAttributes) {
  POLY_REGN& closed = add(NOISE_REGN, {0, 0, 10, 90});
  closed.user_zone = mark(WT_LEFTTEXT);
  CZone zone = page.UserZone(0);
  zone.region = &closed;
  // The zone is on the page before convert runs. It has to survive with its type, gain the User
  // flag from its user zone, and not be added a second time.
  page.InsertOCRZone(0, zone);
  convert();
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.OCRZone(0).type, WT_LEFTTEXT);
  EXPECT_TRUE(page.OCRZone(0).Zflags.has(ZoneFlag::User));
}

}  // namespace
}  // namespace tevk
