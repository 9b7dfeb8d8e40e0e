/*
 * Small images are drawn pixel by pixel, traced, and the resulting trees of outlines are compared
 * with the nodes expected. Most tests first put regions into the fixture's tree, then the page,
 * which adopts what is already there, and then run trace_block_contours, which hangs the ink it
 * finds below the region that holds it. User zones reach the trace through the page that the image
 * is attached to, so those tests build a page and set its zones before tracing. The last two tests
 * cover the neighbouring entry points, for holes that appear after tracing and for a group made
 * straight from an image.
 */
#include "engine/model/outlines/page_tracing.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/regions/region_image.h"
#include "engine/params/model.h"
#include "host/page/page.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

// Owns the tree that a test traces into. Nodes are held by plain pointers, so a test that builds a
// second tree has to empty this one first with delete_poly_list.
class PageTracingTest : public testing::Test {
 protected:
  // Runs after a failed ASSERT as well, so a test that leaves early still frees its nodes.
  ~PageTracingTest() override { delete_poly_list(tree_); }

  /// The boxes of the chains directly below a node.
  static std::vector<I2BOX> chains_below(const POLY_BASE& node) {
    std::vector<I2BOX> boxes;
    // Child regions are skipped by their kind, but the link back to the parent is checked for them
    // too.
    for (const POLY_BASE* child : node.children) {
      EXPECT_EQ(child->parent, &node);
      if (child->kind == POLYT_STEP) boxes.push_back(child->box);
    }
    return boxes;
  }

  DLIST<POLY_BASE> tree_;
};

// The nesting runs page, ring, hole, dot. Boxes exclude their right and bottom ends, so the square
// from 10 to 50 has an area of 40 * 40 = 1600.
TEST_F(PageTracingTest, HolesAndWhatTheyHoldHangBelowTheirOutlines) {
  CImage image(60, 60, 1);
  image.SetRect(tagRECT{10, 10, 50, 50});
  image.ClearRect(tagRECT{20, 20, 40, 40});
  image.SetRect(tagRECT{25, 26, 28, 30});
  POLY_REGN& page = make_page_outline(60, 60, tree_);
  trace_block_contours(PIXELS(&image), tree_, false);

  ASSERT_EQ(page.children.size(), 1u);
  const POLY_BASE& ring = *page.children.front();
  EXPECT_EQ(ring.kind, POLYT_STEP);
  EXPECT_EQ(ring.parent, &page);
  EXPECT_EQ(ring.area, 1600);
  // Only the hole's 20 * 20 = 400 is taken off; the 12 pixels of the dot inside it are not added
  // back.
  EXPECT_EQ(ring.area_with_holes(), 1200);
  EXPECT_EQ(ring.depth, 2);
  ASSERT_EQ(ring.children.size(), 1u);
  const POLY_BASE& hole = *ring.children.front();
  // Holes carry a negative area, so the sign and the flag have to agree.
  EXPECT_EQ(hole.area, -400);
  EXPECT_TRUE(hole.test_flag(NodeFlag::hole));
  EXPECT_EQ(chains_below(hole), std::vector{I2BOX(25, 26, 28, 30)});
}

// The column is made first and becomes a child of the page, which leaves one root. It reaches to x
// = 200, yet the page stays 100 wide: adopting does not grow the box.
TEST_F(PageTracingTest, ThePageTakesOverWhatIsThereAndKeepsItsSize) {
  POLY_REGN& column = make_region_outline({5, 5, 200, 20}, tree_);
  POLY_REGN& page = make_page_outline(100, 50, tree_);
  EXPECT_EQ(tree_.size(), 1u);
  EXPECT_EQ(page.box, I2BOX(0, 0, 100, 50));
  EXPECT_EQ(page.region_type, CONT_REGN);
  EXPECT_EQ(column.parent, &page);
}

TEST_F(PageTracingTest, ABlockGetsTheInkInsideItsOutlineAndBesideItsChildren) {
  CImage image = drawn_image({
      "##..##..##",
      "##..##..##",
      "..........",
      "##..##..##",
      "##..##..##",
  });
  // An L without the upper right corner, in which the dot at the lower left belongs to a region of its own.
  POLY_REGN& block = make_region_outline({0, 0, 10, 5}, tree_);
  // The corners are (0,0), (0,5), (10,5), (10,2), (3,2) and (3,0). Rows 0 and 1 therefore belong
  // to the block only in columns 0 to 2, which leaves out the upper dots at columns 4 and 8.
  block.set_steps({0, 0}, std::vector<I2COORD>{{0, 5}, {10, 0}, {0, -3}, {-7, 0}, {0, -2}, {-3, 0}});
  DLIST<POLY_BASE> inner;
  POLY_REGN& corner = make_region_outline({0, 3, 3, 5}, inner);
  // The region has to hang below the block before tracing, because its box is what withholds the
  // lower left dot from the block.
  block.adopt_children(inner);

  trace_block_contours(PIXELS(&image), tree_, false);
  EXPECT_EQ(chains_below(block), (std::vector{I2BOX(0, 0, 2, 2), I2BOX(4, 3, 6, 5), I2BOX(8, 3, 10, 5)}));
  // New chains go in front of the regions that were already there, so the region is still the last
  // child.
  EXPECT_EQ(block.children.back(), &corner);
  EXPECT_EQ(chains_below(corner), std::vector{I2BOX(0, 3, 2, 5)});
}

// With all three hints at no, the ink at the upper left is not traced at all. One undecided hint
// is enough to bring it back, and the same tree can be traced again because the first pass added
// nothing.
TEST_F(PageTracingTest, RegionsWithoutContentAreLeftOut) {
  CImage image = drawn_image({"#.", ".."});
  POLY_REGN& page = make_page_outline(2, 2, tree_);
  page.set_text_hint(Hint::no);
  page.set_table_hint(Hint::no);
  page.set_graphic_hint(Hint::no);
  trace_block_contours(PIXELS(&image), tree_, false);
  EXPECT_TRUE(page.children.empty());
  page.set_graphic_hint(Hint::undecided);
  trace_block_contours(PIXELS(&image), tree_, false);
  EXPECT_EQ(page.children.size(), 1u);
}

// The region lies one or two pixels inside the white area of the frame, so that area would
// describe nearly the same place twice. When the region is marked as boxed, the ring gets no hole;
// otherwise it keeps one.
TEST_F(PageTracingTest, AFramedRegionIsNotFoundAgainAsTheHoleOfItsFrame) {
  CImage image(300, 300, 1);
  image.SetRect(tagRECT{20, 20, 280, 280});
  image.ClearRect(tagRECT{60, 60, 240, 240});
  image.SetRect(tagRECT{100, 100, 110, 110});
  for (const bool boxed : {false, true}) {
    delete_poly_list(tree_);
    // Made before the page, so that the page adopts it and the trace treats it as a child.
    make_region_outline({61, 62, 239, 238}, tree_).set_flags(RegionFlag::boxed, boxed);
    POLY_REGN& page = make_page_outline(300, 300, tree_);
    // The region is cut out of the page, so that its frame shows as a ring.
    trace_block_contours(PIXELS(&image), tree_, false);
    ASSERT_EQ(page.children.front()->box, I2BOX(20, 20, 280, 280));
    EXPECT_EQ(page.children.front()->children.size(), boxed ? 0u : 1u);
    // The dot belongs to the region in both passes; only the ring's hole depends on the flag.
    EXPECT_EQ(chains_below(*page.children.back()), std::vector{I2BOX(100, 100, 110, 110)});
  }
}

// The cases fix which zone wins where several overlap. In the fourth, the graphic zone takes
// columns 0 to 2 out of an automatic page, but the table zone above it gives column 1 back, which
// leaves ".#.#####".
TEST_F(PageTracingTest, UserZonesLimitTheSearch) {
  const struct {
    const char* what;
    uint32_t descriptor;
    std::vector<std::pair<ZONETYPE, tagRECT>> zones;
    std::string searched;  // of a row of eight dots
  } cases[] = {
      {"automatic", kAutomaticDescriptor, {}, "########"},
      {"only in zones", kUserZonesDescriptor, {{WT_FLOW, {0, 0, 4, 1}}}, "####...."},
      {"graphics lie over automatic zones",
       kUserZonesDescriptor,
       {{WT_GRAPHIC, {0, 0, 2, 1}}, {WT_AUTO, {0, 0, 6, 1}}},
       "..####.."},
      {"text lies over graphics",
       kAutomaticDescriptor,
       {{WT_TABLE, {1, 0, 2, 1}}, {WT_GRAPHIC, {0, 0, 3, 1}}},
       ".#.#####"},
      {"ignored zones lie over all",
       kAutomaticDescriptor,
       {{WT_IGNORE, {1, 0, 2, 1}}, {WT_FLOW, {0, 0, 3, 1}}},
       "#.######"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    CPage page;
    page.Attach(kOcrImage, std::make_unique<CImage>(8, 1, 1));
    CImage& image = *page.GetImage(kOcrImage);
    // The whole row is ink, so a dot missing from the result can only have been left out by the
    // zones.
    image.SetRect();
    image.SetParentPage(&page);
    page.SetPageDescriptor(c.descriptor);
    for (const auto& [type, rect] : c.zones) {
      CZone zone;
      zone.type = type;
      zone.SetRect(rect);
      // Inserting at the current count appends, which keeps the zones in the order of the table.
      ASSERT_TRUE(page.InsertUserZone(page.UserZoneCount(), zone));
    }
    delete_poly_list(tree_);
    POLY_REGN& root = make_page_outline(8, 1, tree_);
    trace_block_contours(PIXELS(&image), tree_, true);
    std::string found(8, '.');
    // Neighbouring dots are traced as one chain, so its box is painted back as a run of columns.
    for (const I2BOX& box : chains_below(root)) std::fill(found.begin() + box.left, found.begin() + box.right, '#');
    EXPECT_EQ(found, c.searched);

    CImage colours(8, 1, 8);
    colours.SetParentPage(&page);
    // The colour image has to be limited to the same columns as the black and white one. Without a
    // mask nothing is changed, and the pixels must all still be 0.
    if (const auto mask = make_user_zone_mask(PIXELS(&image))) mask_colour_image(PIXELS(&colours), *mask);
    for (int x = 0; x < 8; ++x) EXPECT_EQ(colours.GetPixel(x, 0), c.searched[x] == '#' ? 0 : kMaskedOut);
  }
}

// The rule covers columns 5 to 25 around row 10. When rules are not retained, the mask is 0 at
// (15,10) and still 1 four rows lower, so only the rule itself is cut out of the zone.
TEST_F(PageTracingTest, RulesInUserZonesCanBeLeftOut) {
  CPage page;
  page.SetPageDescriptor(kUserZonesDescriptor);
  CZone zone;
  zone.SetRect({0, 0, 30, 30});
  page.InsertUserZone(0, zone);
  RLINE rule;
  rule.x1 = 5;
  rule.x2 = 25;
  rule.y1 = rule.y2 = 10;
  rule.width = 2;
  page.AppendLine(rule);
  CImage image(30, 30, 1);
  image.SetParentPage(&page);
  for (const int retained : {1, 0}) {
    zconv_retainrulelines = retained;
    const auto mask = make_user_zone_mask(PIXELS(&image));
    ASSERT_TRUE(mask);
    EXPECT_EQ(mask->GetPixel(15, 10), retained);
    EXPECT_EQ(mask->GetPixel(15, 14), 1);
  }
  // The switch is global, so it is set back for the tests that run afterwards.
  zconv_retainrulelines = 1;
}

// The 7s form a frame whose hole is filled by two areas of 2 * 2 pixels, and those hang below the
// hole, not below the frame. The masked row becomes a node of its own without a colour.
TEST_F(PageTracingTest, AreasOfOneColourHangInTheHolesThatTheyFill) {
  CImage image(6, 5, 8);
  const std::string values =
      "777777"
      "788997"
      "788997"
      "777777"
      "zzzzzz";
  std::ranges::transform(values, image.data().begin(), [](char c) { return c == 'z' ? kMaskedOut : c - '0'; });
  POLY_REGN& page = make_page_outline(6, 5, tree_);
  // Added after the page and therefore not adopted: it stays a second root over the same pixels.
  make_region_outline({0, 0, 6, 5}, tree_);
  trace_block_contours(PIXELS(&image), tree_, false);

  EXPECT_TRUE(tree_.back()->children.empty()) << "only the first block counts";
  ASSERT_EQ(page.children.size(), 2u);
  const POLY_BASE &frame = *page.children.front(), &outside = *page.children.back();
  EXPECT_EQ(frame.get_color(), 7);
  EXPECT_TRUE(outside.test_flag(NodeFlag::masked_out));
  EXPECT_FALSE(outside.test_flag(NodeFlag::coloured));
  ASSERT_EQ(frame.children.size(), 1u);
  const POLY_BASE& hole = *frame.children.front();
  EXPECT_TRUE(hole.test_flag(NodeFlag::colour_hole));
  ASSERT_EQ(hole.children.size(), 2u);
  EXPECT_EQ(hole.children.front()->get_color(), 8);
  EXPECT_EQ(hole.children.back()->get_color(), 9);
}

TEST_F(PageTracingTest, PaperInsideAnOutlineIsFoundLater) {
  CImage image(60, 60, 1);
  image.SetRect(tagRECT{10, 10, 50, 50});
  image.SetRect(tagRECT{54, 10, 56, 50});
  POLY_REGN& page = make_page_outline(60, 60, tree_);
  trace_block_contours(PIXELS(&image), tree_, false);
  // The paper is cleared only after tracing, so the outlines in the tree are still solid and the
  // new holes have to be found from the changed image.
  image.ClearRect(tagRECT{20, 20, 40, 30});
  image.ClearRect(tagRECT{54, 20, 56, 30});
  retrace_holes_inverted(image, page.children);
  // The hole of 20 * 10 pixels is found, while the bar beside it is only 2 pixels wide and gets
  // none.
  EXPECT_EQ(chains_below(*page.children.front()), std::vector{I2BOX(20, 20, 40, 30)});
  EXPECT_TRUE(page.children.back()->children.empty()) << "it is too narrow";
}

TEST_F(PageTracingTest, AnImageBecomesAGroupWhereItLies) {
  CImage image = drawn_image({
      ".#...",
      ".....",
      ".###.",
      ".#.#.",
      ".###.",
  });
  // The offset is added to every position: the ink spans columns 1 to 3 and rows 0 to 4, which
  // gives the box from (101,200) to (104,205).
  CHAR_GROUP* group = group_from_image(PIXELS(&image), {100, 200}, nullptr);
  EXPECT_EQ(group->box, I2BOX(101, 200, 104, 205));
  ASSERT_EQ(group->outlines.size(), 2u);
  POLY_STEP* ring = *++group->outlines.begin();
  EXPECT_TRUE(ring->test_flag(NodeFlag::clump));
  // Outlines in a group are roots, while the hole still hangs below its ring.
  EXPECT_EQ(ring->parent, nullptr);
  EXPECT_EQ(ring->children.front()->box, I2BOX(102, 203, 103, 204));
  while (POLY_STEP* outline = group->outlines.pop_front()) delete outline;
  // The outlines have been taken out and deleted by now, so only the group itself is left to free.
  group_free(group);
}

}  // namespace
}  // namespace tevk
