/*
 * Checks that notches in an outline are filled unless other text needs them, and how a whole page
 * gets its polygons: text is kept out of tables, and graphics on PDF pages are taken apart. The
 * first test sets an outline by hand and calls the filling step directly. The others run the page
 * step, which can retype regions and replace them in the page's lists.
 */
#include "engine/regions/outlines/region_polygons.h"

#include <gtest/gtest.h>

#include "engine/regions/outlines/outline_consolidation.h"
#include "tests/engine/model/outlines/polygons.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Points = std::vector<I2COORD>;

TEST(OutlineConsolidationTest, FillsWhatNothingElseNeeds) {
  const Points notched = {{0, 0},       {0, 2000},   {2000, 2000}, {2000, 1300}, {1800, 1300}, {1800, 1000},
                          {2000, 1000}, {2000, 600}, {1700, 600},  {1700, 300},  {2000, 300},  {2000, 0}};
  const Points stairs = {{0, 0}, {0, 1000}, {400, 1000}, {400, 900}, {500, 900}, {500, 800}, {1000, 800}, {1000, 0}};
  // The notches are x 1800 to 2000, y 1000 to 1300, and x 1700 to 2000, y 300 to 600; a text keeps
  // open the one it stands in. On the stairs the step at 400 is filled out to 500, but going on to
  // 1000 would cover the text at y 850.
  const struct {
    const char* what;
    Points corners;
    std::vector<I2BOX> others;
    Points filled;
  } cases[] = {
      {"a region alone", notched, {}, {{0, 0}, {0, 2000}, {2000, 2000}, {2000, 0}}},
      {"text in one notch",
       notched,
       {{1850, 1100, 1945, 1130}},
       {{0, 0}, {0, 2000}, {2000, 2000}, {2000, 1300}, {1800, 1300}, {1800, 1000}, {2000, 1000}, {2000, 0}}},
      {"text in both", notched, {{1850, 1100, 1945, 1130}, {1750, 400, 1845, 430}}, notched},
      {"text below the larger step",
       stairs,
       {{700, 850, 795, 880}},
       {{0, 0}, {0, 1000}, {500, 1000}, {500, 800}, {1000, 800}, {1000, 0}}},
  };
  for (const auto& [what, corners, others, filled] : cases) {
    TextPage text;
    POLY_REGN& region = text.add_paragraph({0, 0}, 95, 1);
    region.copy_steps(TestPolygon(corners));
    for (const I2BOX& line : others) text.add_text({line});
    consolidate_outline(region, text.page);
    EXPECT_EQ(corners_of(region), filled) << what;
  }
}

TEST(RegionPolygonsTest, TablesKeepTextOut) {
  TextPage text;
  text.add_other(TABLE_REGN, {500, 0, 1000, 500});
  // Its lines run from 100 to 595, past the table's side at 500. They are cut there, and the box
  // ends at 496, a pixel after the last letter left.
  const POLY_REGN& beside = text.add_paragraph({100, 100}, 495, 3);
  // Starts at y 490, just above the table's lower edge at 500. Text that is partly in the table
  // like this becomes noise, while text wholly inside keeps its lines.
  const POLY_REGN& across = text.add_paragraph({498, 490}, 395, 1);
  const POLY_REGN& inside = text.add_paragraph({600, 300}, 195, 2);
  build_region_polygons(text.page);
  EXPECT_EQ(beside.as_rectangle(), I2BOX(99, 99, 496, 211));
  EXPECT_EQ(inside.text_lines.size(), 2u);
  EXPECT_EQ(across.region_type, NOISE_REGN);
  EXPECT_EQ(text.line_counts(), (std::vector<int>{3, 2}));
}

TEST(RegionPolygonsTest, GraphicsOfPdfPagesFallIntoTheirPieces) {
  TextPage text;
  text.page.pdf_parse = true;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {0, 0, 500, 500});
  POLY_REGN& speck = text.add_other(GRAPHIC_REGN, {600, 0, 649, 3});
  const auto add_line = [&graphic](const I2BOX& box) {
    TEXT_LINE* line = new TEXT_LINE;
    line->box = box;
    graphic.text_lines.append_at_end(line);
  };
  // The second box starts at 200, where the first ends, so the two form one piece; the third
  // starts 50 lower and forms its own.
  for (const I2BOX& box : {I2BOX(0, 0, 500, 200), I2BOX(100, 200, 400, 250), I2BOX(0, 300, 500, 500)}) add_line(box);
  build_region_polygons(text.page);
  EXPECT_EQ(graphic.region_type, CONT_REGN);
  EXPECT_EQ(speck.region_type, NOISE_REGN);
  std::vector<I2BOX> boxes;
  for (const POLY_REGN* piece : text.page.other_regions) {
    EXPECT_EQ(piece->parent, &text.root);
    EXPECT_EQ(piece->text_lines.size(), 1u);
    boxes.push_back(piece->box);
  }
  EXPECT_EQ(boxes, (std::vector<I2BOX>{{0, 0, 500, 250}, {0, 300, 500, 500}}));
}

}  // namespace
}  // namespace tevk
