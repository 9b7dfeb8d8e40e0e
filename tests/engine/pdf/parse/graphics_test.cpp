// How graphics of a PDF page find together.
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "engine/model/outlines/page_tracing.h"
#include "engine/pdf/parse/graphic_joining.h"
#include "engine/pdf/parse/graphic_overlaps.h"
#include "engine/pdf/parse/region_retyping.h"
#include "host/page/page.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

// The type and box of a region to be put below the root of a test page.
struct TestRegion {
  REGION_TYPE type;
  I2BOX box;
};

/// The regions that are left of those on a page.
std::string left_of(const std::vector<TestRegion>& regions, const std::function<void(DLIST<POLY_BASE>&)>& step) {
  OwnedNodes tree;
  POLY_REGN& root = make_page_outline(1000, 1000, tree);
  root.region_type = CONT_REGN;
  // The order of the regions is that of the root's children, and so also that of the text that
  // left_of returns.
  for (const TestRegion& region : regions) add_region(root, region.type, region.box);
  step(tree);
  std::string left;
  for (const POLY_BASE* node : root.children) {
    // There is no check for null here, so a step must leave nothing but regions below the root.
    // Each entry ends with a space, the last one too.
    left += std::string(region_type_name(as_region(node)->region_type)) + " " + std::to_string(node->box.left) + "-" +
            std::to_string(node->box.right) + " ";
  }
  return left;
}

TEST(PdfGraphics, AreOneWhenTheyStandCloseOrCoverEachOther) {
  const auto overlaps = merge_overlapping_graphics;
  // Graphics 9 pixels apart (100 to 109) are joined, those 11 apart (100 to 111) are not, and text
  // from 95 to 108 keeps even the close pair apart. Of boxes 100 wide, an overlap of 25 (75 to
  // 100) leaves both, while one of 35 (65 to 100) makes one region, which keeps the type of the
  // picture that came first.
  const struct {
    const char* what;
    std::vector<TestRegion> regions;
    void (*step)(DLIST<POLY_BASE>&);
    const char* left;
  } cases[] = {
      {"close",
       {{GRAPHIC_REGN, {0, 0, 100, 100}}, {GRAPHIC_REGN, {109, 0, 200, 100}}},
       join_graphics,
       "GRAPHIC_REGN 0-200 "},
      {"apart",
       {{GRAPHIC_REGN, {0, 0, 100, 100}}, {GRAPHIC_REGN, {111, 0, 200, 100}}},
       join_graphics,
       "GRAPHIC_REGN 0-100 GRAPHIC_REGN 111-200 "},
      {"text between them",
       {{TEXT_REGN, {95, 0, 108, 100}}, {GRAPHIC_REGN, {0, 0, 100, 100}}, {GRAPHIC_REGN, {109, 0, 200, 100}}},
       join_graphics,
       "TEXT_REGN 95-108 GRAPHIC_REGN 0-100 GRAPHIC_REGN 109-200 "},
      {"over a quarter",
       {{PICTURE_REGN, {0, 0, 100, 100}}, {GRAPHIC_REGN, {75, 0, 175, 100}}},
       overlaps,
       "PICTURE_REGN 0-100 GRAPHIC_REGN 75-175 "},
      {"over a third",
       {{PICTURE_REGN, {0, 0, 100, 100}}, {GRAPHIC_REGN, {65, 0, 165, 100}}},
       overlaps,
       "PICTURE_REGN 0-165 "},
  };
  for (const auto& c : cases) EXPECT_EQ(left_of(c.regions, c.step), c.left) << c.what;
}

TEST(PdfGraphics, AreBoxesWhoseBorderRunsThroughText) {
  // The right border of the box is at 300. Text from 250 to 400 runs across it and makes the box a
  // graphic; text from 150 to 250 lies wholly inside, and text from 301 on wholly outside, so both
  // leave it a box.
  const struct {
    I2BOX text;
    const char* left;
  } cases[] = {{{250, 150, 400, 200}, "TEXT_REGN 250-400 GRAPHIC_REGN 100-300 "},
               {{150, 150, 250, 200}, "TEXT_REGN 150-250 BOX_REGN 100-300 "},
               {{301, 150, 400, 200}, "TEXT_REGN 301-400 BOX_REGN 100-300 "}};
  const CPage page;
  for (const auto& c : cases) {
    // Binds the page and the number, since left_of calls a step with the tree alone.
    const auto step = [&page](DLIST<POLY_BASE>& tree) { box_crossing_text_to_graphic(tree, page, 150); };
    EXPECT_EQ(left_of({{TEXT_REGN, c.text}, {BOX_REGN, {100, 100, 300, 300}}}, step), c.left);
  }
}

TEST(PdfGraphics, TakeTheRulesThatRunAlongThem) {
  // The chart begins at 300. A rule 8 pixels above it (292) is taken and one 12 above (288) is
  // not; at 350 the rule runs through the chart itself.
  const struct {
    int y;
    bool is_taken;
  } cases[] = {{292, true}, {288, false}, {350, true}};
  for (const auto& c : cases) {
    OwnedNodes tree;
    POLY_REGN& root = make_page_outline(1000, 1000, tree);
    root.region_type = CONT_REGN;
    const POLY_REGN& chart = add_region(root, GRAPHIC_REGN, {100, 300, 500, 600});
    CLUMP* rule = new CLUMP;
    rule->box = {100, c.y - 1, 500, c.y + 1};
    // The ends lie on the middle of the rule, and its box reaches one pixel above and below them.
    rule->end_a = F4COORD(100, static_cast<float>(c.y));
    rule->end_b = F4COORD(500, static_cast<float>(c.y));
    root.rule_lines.append_at_end(rule);
    attach_lines_to_graphics(tree);
    // A rule that is taken leaves the list of the root, which held just this one.
    EXPECT_EQ(root.rule_lines.empty(), c.is_taken) << c.y;
    // The chart grows to cover a rule above it: for 292 its top becomes 291. For 350 the smaller
    // value is still 300, so the top stays.
    EXPECT_EQ(chart.box.top, c.is_taken ? std::min(300, c.y - 1) : 300) << c.y;
  }
}

TEST(PdfGraphics, AreMadeOfBoxesInARow) {
  CPage page;
  page.SetPageDescriptor(kAutomaticDescriptor);
  std::vector<TestRegion> boxes;
  // Boxes 40 wide with gaps of 20: 0-40, 60-100 and 120-160. Three are too few for a graphic; the
  // fourth, 180-220, makes the row one from 0 to 220.
  for (int i = 0; i < 3; ++i) boxes.push_back({BOX_REGN, {60 * i, 100, 60 * i + 40, 200}});
  const auto group = [&page](DLIST<POLY_BASE>& tree) { group_small_boxes(tree, page); };
  EXPECT_EQ(left_of(boxes, group), "BOX_REGN 0-40 BOX_REGN 60-100 BOX_REGN 120-160 ");
  boxes.push_back({BOX_REGN, {180, 100, 220, 200}});
  // The same vector can be used again, as left_of builds a new tree from it and does not change
  // it.
  EXPECT_EQ(left_of(boxes, group), "GRAPHIC_REGN 0-220 ");
}

TEST(PdfGraphics, AreMadeOfFewCellsWhereGraphicsAreSearched) {
  // Nine cells still make a graphic and ten no longer do. With the descriptor for user zones nine
  // cells make a box as well, so the count alone does not decide.
  const struct {
    int cells;
    uint32_t descriptor;
    std::string left;
  } cases[] = {{9, kAutomaticDescriptor, "GRAPHIC_REGN"},
               {10, kAutomaticDescriptor, "BOX_REGN"},
               {9, kUserZonesDescriptor, "BOX_REGN"}};
  for (const auto& c : cases) {
    CPage page;
    page.SetPageDescriptor(c.descriptor);
    // The cells are added inside the step, because left_of itself puts regions below the root
    // only, and these belong below the table.
    const std::string left = left_of({{CONT_TABLE_REGN, {0, 0, 1000, 100}}}, [&](DLIST<POLY_BASE>& tree) {
      for (int i = 0; i < c.cells; ++i) {
        // The first child of the root is the table. Cells are 90 wide at steps of 100, so even the
        // tenth, 900 to 990, stays within its width of 1000.
        add_region(*tree.front()->children.front(), CELL_REGN, {100 * i, 0, 100 * i + 90, 100});
      }
      retype_cells(tree, page);
    });
    // Keeps the type name of the first region, which ends at the first space; its box does not
    // matter here.
    EXPECT_EQ(left.substr(0, left.find(' ')), c.left) << c.cells;
  }
}

}  // namespace
}  // namespace tevk
