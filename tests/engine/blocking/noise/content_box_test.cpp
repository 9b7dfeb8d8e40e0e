/*
 * Marks what lies outside the content of a page and checks which type each region has afterwards.
 * The fixture puts one paragraph with a high text score in the middle, and each test adds
 * something near an edge or a corner that is either content or dirt. The last test stands apart
 * and checks how noise is gathered from the region tree into the page's list.
 */
#include "engine/blocking/noise/content_box.h"

#include <gtest/gtest.h>

#include "engine/model/page_options.h"
#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// A page with text in its middle.
class ContentBoxTest : public testing::Test {
 protected:
  // The paragraph runs from x 500 to 2000. Regions added further out are judged against it.
  ContentBoxTest() { text.add_paragraph({500, 500}, 1500, 50).text_score = 9000; }

  /// The type of the region once what lies outside the content is marked.
  REGION_TYPE type_after_marking(const POLY_REGN& region) {
    // Marks the whole page, not just this region. Tests that call it in a loop therefore take the
    // earlier region off the list first.
    mark_regions_outside_content(text.page);
    return region.region_type;
  }
  /// A column of single characters beside the text.
  POLY_REGN& add_column_at_edge() {
    std::vector<I2BOX> characters;
    for (int i = 0; i < 8; ++i) characters.push_back({2500, 1000 + 25 * i, 2520, 1020 + 25 * i});
    return text.add_text(characters);
  }

  TextPage text;
};

TEST_F(ContentBoxTest, TheContentReachesOverHeadingsAndPageNumbers) {
  text.add_text({{1200, 300, 1400, 330}});
  text.add_text({{1240, 2700, 1260, 2730}});
  mark_regions_outside_content(text.page);
  // The paragraph gives left and right, the heading the top at 300 and the number the bottom at
  // 2730. The box found is the last of the page's margins.
  EXPECT_EQ(text.page.margins.back()->box, I2BOX(500, 300, 2000, 2730));
  EXPECT_EQ(text.page.text_regions.size(), 3u);
}

TEST_F(ContentBoxTest, SpecksAtTheEdgeAreNoise) {
  EXPECT_EQ(type_after_marking(text.add_text({{2520, 1000, 2530, 1004}})), NOISE_REGN);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  // Noise isn't deleted: the region changes from the list of text to that of the others.
  EXPECT_EQ(text.page.other_regions.size(), 1u);
}

TEST_F(ContentBoxTest, AColumnOfCharactersAtTheEdgeIsAGraphic) {
  POLY_REGN& column = add_column_at_edge();
  EXPECT_EQ(type_after_marking(column), GRAPHIC_REGN);
  EXPECT_TRUE(column.test_flags(RegionFlag::vertical_text));
}

TEST_F(ContentBoxTest, NoiseWhereTurnedTextIsLookedForByItself) {
  text.page.options = page_option::rotated_text;
  // The same column is a graphic in the test before; with this option set it is given up as noise.
  EXPECT_EQ(type_after_marking(add_column_at_edge()), NOISE_REGN);
}

TEST_F(ContentBoxTest, ASmallPhotographInTheCornerIsNotMadeOfSpecks) {
  for (const int size : {5, 60}) {
    POLY_REGN& region = text.add_other(PICTURE_REGN, {2200, 2980, 2500, 3200});
    // The region gets its own outlines, twelve in a grid of four by three. Box and number are the
    // same in both rounds, so just the size of the pieces, 5 or 60, tells a photograph from
    // specks.
    delete_poly_list(region.children);
    for (int i = 0; i < 12; ++i) {
      const int left = 2200 + i % 4 * 75, top = 2980 + i / 4 * 73;
      add_outline(region, I2BOX(left, top, left + size, top + size));
    }
    EXPECT_EQ(type_after_marking(region), size == 60 ? PICTURE_REGN : NOISE_REGN);
    text.page.other_regions.remove(&region);
  }
}

TEST_F(ContentBoxTest, AThickBarIsContentUnlessItLiesAtTheEdge) {
  // The bar is 90 wide both times. It ends at 2390 in the first round and at 2545 in the second.
  for (const int left : {2300, 2455}) {
    const I2BOX bar(left, 600, left + 90, 1400);
    POLY_REGN& region = text.add_other(GRAPHIC_REGN, bar);
    delete_poly_list(region.children);
    add_outline(region, bar);
    EXPECT_EQ(type_after_marking(region), left == 2300 ? GRAPHIC_REGN : NOISE_REGN);
    text.page.other_regions.remove(&region);
  }
}

TEST_F(ContentBoxTest, EdgesOfTheScanAreNoiseUnlessTheyMeanSomething) {
  Palette palette{};
  // The palette has three entries for each colour, so colour 7 starts at 21. Colour 8 keeps its
  // zeros and is black.
  palette[3 * 7] = 31;  // a dark red
  text.page.palette = &palette;
  // All four regions have this same box, so position can't explain the different results. A boxed
  // region stays if it has a colour, and a box stays with text in it.
  const POLY_REGN& edge = text.add_other(GRAPHIC_REGN, {2530, 0, 2550, 3300});
  POLY_REGN& coloured = text.add_other(GRAPHIC_REGN, {2530, 0, 2550, 3300});
  coloured.set_flags(RegionFlag::boxed, true);
  coloured.set_color(7);
  POLY_REGN& black = text.add_other(GRAPHIC_REGN, {2530, 0, 2550, 3300});
  black.set_flags(RegionFlag::boxed, true);
  black.set_color(8);
  POLY_REGN& box = text.add_other(BOX_REGN, {2530, 0, 2550, 3300});
  add_region(box, TEXT_REGN, {2532, 2, 2548, 3298});
  mark_regions_outside_content(text.page);
  EXPECT_EQ(edge.region_type, NOISE_REGN);
  EXPECT_EQ(coloured.region_type, GRAPHIC_REGN);
  EXPECT_EQ(black.region_type, NOISE_REGN);
  EXPECT_EQ(box.region_type, BOX_REGN);
}

TEST(NoiseCollectionTest, TakesUnclaimedNoiseOnce) {
  TextPage text;
  // Sets all three hints to no. The claimed region below doesn't go through this and therefore
  // keeps its type.
  const auto disown = [](POLY_REGN& region) -> POLY_REGN& {
    region.set_text_hint(Hint::no);
    region.set_table_hint(Hint::no);
    region.set_graphic_hint(Hint::no);
    return region;
  };
  POLY_REGN& box = text.add_other(BOX_REGN, {100, 100, 900, 900});
  const POLY_REGN& inner = disown(add_region(box, NOISE_REGN, {110, 110, 120, 120}));
  const POLY_REGN& listed = disown(text.add_other(NOISE_REGN, {200, 1000, 220, 1020}));
  const POLY_REGN& claimed = add_region(text.root, NOISE_REGN, {300, 1000, 320, 1020});
  collect_noise_regions(text.page);
  EXPECT_EQ(inner.region_type, IGNORE_REGN);
  EXPECT_EQ(listed.region_type, IGNORE_REGN);
  EXPECT_EQ(claimed.region_type, NOISE_REGN);
  // The box, the listed noise and the inner one, which was in the tree but not yet on the list.
  // The listed one isn't entered a second time.
  EXPECT_EQ(text.page.other_regions.size(), 3u);
}

}  // namespace
}  // namespace tevk
