/*
 * Checks the steps that clear away or absorb regions too small to stand alone, mostly with boxes
 * on either side of a limit. Each test builds a page, runs one step, and then looks at both the
 * page's lists and the tree, since a region has a place in each. A hint of yes exempts a region
 * from the limits.
 */
#include "engine/regions/region_cleanup.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

// All at 300 dpi.

TEST(RegionCleanupTest, ThinTextGoes) {
  // Height counts as well as width: at 4 pixels wide, 10 high stays and 11 goes. A width of 10 is
  // enough at a height of 500, yet 18 is too thin at 951.
  struct {
    const char* name;
    I2BOX box;
    bool stays;
  } cases[] = {
      {"a letter l", {100, 100, 104, 110}, true},    {"a short rule", {200, 100, 204, 111}, false},
      {"a long rule", {300, 100, 309, 161}, false},  {"as wide as a digit", {400, 100, 410, 600}, true},
      {"a page edge", {500, 100, 518, 1051}, false},
  };
  TextPage text;
  for (const auto& test : cases) text.page.text_regions.append_at_end(&add_region(text.root, TEXT_REGN, test.box));
  // 4 by 800 pixels would go by its shape; the hint alone keeps it.
  POLY_REGN& sure = add_region(text.root, TEXT_REGN, {600, 100, 604, 900});
  sure.set_text_hint(Hint::yes);
  text.page.text_regions.append_at_end(&sure);

  remove_thin_regions(text.page);
  std::vector<I2BOX> left, expected;
  for (const POLY_REGN* region : text.page.text_regions) left.push_back(region->box);
  for (const auto& test : cases) {
    if (test.stays) expected.push_back(test.box);
  }
  expected.push_back(sure.box);
  EXPECT_EQ(left, expected);
  // Regions that go must leave the tree too, not just the text list.
  EXPECT_EQ(text.root.children.size(), expected.size());
}

TEST(RegionCleanupTest, SmallGraphicsBecomeNoise) {
  TextPage text;
  // The limits lie at 100 across and 90 down: this one is 99 wide, the next 89 high, and the
  // third, at exactly 100 by 90, stays a graphic.
  const POLY_REGN& narrow = text.add_other(GRAPHIC_REGN, {100, 100, 199, 900});
  const POLY_REGN& flat = text.add_other(PICTURE_REGN, {100, 1000, 900, 1089});
  const POLY_REGN& large = text.add_other(GRAPHIC_REGN, {100, 1200, 200, 1290});
  POLY_REGN& wanted = text.add_other(GRAPHIC_REGN, {100, 1400, 120, 1420});
  wanted.set_graphic_hint(Hint::yes);
  EXPECT_EQ(cleanup_small_regions(text.page), 1);  // narrow ones aren't counted
  EXPECT_EQ(narrow.region_type, NOISE_REGN);
  EXPECT_EQ(flat.region_type, NOISE_REGN);
  EXPECT_EQ(large.region_type, GRAPHIC_REGN);
  EXPECT_EQ(wanted.region_type, GRAPHIC_REGN);
}

TEST(RegionCleanupTest, AFlatPartOfALargerPictureIsCutToIt) {
  TextPage text;
  // The strip is 50 high, but its bottom edge at 550 touches the picture below. It is therefore
  // trimmed from 100..1000 to that picture's 300..800, and isn't counted as noise.
  const POLY_REGN& strip = text.add_other(PICTURE_REGN, {100, 500, 1000, 550});
  text.add_other(PICTURE_REGN, {300, 550, 800, 1500});
  EXPECT_EQ(cleanup_small_regions(text.page), 0);
  EXPECT_EQ(strip.as_rectangle(), I2BOX(300, 500, 800, 550));
}

TEST(RegionCleanupTest, SmallBoxesLeaveWhatIsInThem) {
  TextPage text;
  POLY_REGN& box = text.add_other(BOX_REGN, {100, 100, 249, 249});
  // At 130 by 130 the inner graphic is large enough to stay, so it moves up to the root when the
  // box around it goes.
  POLY_REGN& inner = text.add_other(GRAPHIC_REGN, {110, 110, 240, 240}, &box);
  EXPECT_EQ(cleanup_small_regions(text.page), 1);
  EXPECT_EQ(inner.parent, &text.root);
  EXPECT_EQ(text.page.other_regions.size(), 1u);
}

TEST(RegionCleanupTest, TextTakesInTheInitialAboveIt) {
  TextPage text;
  POLY_REGN& paragraph = text.add_paragraph({100, 500}, 895, 5);
  // The rule lies inside the initial's box, so it goes when the paragraph takes the initial in.
  TextPage::add_rule(paragraph, ClumpKind::row, {120, 520, 180, 522});
  POLY_REGN& initial = text.add_other(GRAPHIC_REGN, {110, 480, 190, 560});
  // Reaches past the paragraph's right edge at 995, so it is left alone.
  const POLY_REGN& beside = text.add_other(GRAPHIC_REGN, {950, 480, 1050, 560});
  absorb_small_graphics(text.page);
  EXPECT_EQ(initial.parent, &paragraph);
  EXPECT_EQ(paragraph.box.top, 480);
  EXPECT_TRUE(paragraph.rule_lines.empty());
  EXPECT_EQ(beside.parent, &text.root);
  EXPECT_EQ(text.page.other_regions.size(), 1u);
}

}  // namespace
}  // namespace tevk
