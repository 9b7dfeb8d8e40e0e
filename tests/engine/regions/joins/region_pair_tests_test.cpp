/*
 * Checks the questions that joining steps ask about two regions: whether their surroundings allow
 * a join, how far apart their lines are, and which wide text a narrow column belongs to. The tests
 * change nothing but the page they set up, and compare answers.
 */
#include "engine/regions/joins/region_pair_tests.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RegionPairTest, FramesCellsAndUnknownContainersKeepTextApart) {
  TextPage text;
  const auto add_text = [&text](POLY_BASE& parent) -> POLY_REGN& { return text.add_text({{0, 0, 95, 30}}, &parent); };
  const auto add_outer = [](POLY_BASE& parent, REGION_TYPE type) -> POLY_REGN& {
    return add_region(parent, type, {0, 0, 100, 100});
  };
  POLY_REGN& table = add_outer(text.root, TABLE_REGN);
  POLY_REGN& cell = add_outer(table, CELL_REGN);
  // A column container between the text and its cell, so that one text lies deeper than the other
  // and both still count as being in the same cell.
  POLY_REGN& column = add_outer(cell, CONT_COL_REGN);
  POLY_REGN& typed = add_outer(text.root, CONT_REGN);
  // A hint of no is enough to make the container a known kind.
  typed.set_table_hint(Hint::no);

  const POLY_REGN &free = add_text(text.root), &in_cell = add_text(cell);
  const struct {
    const char* what;
    const POLY_REGN& region;
    const POLY_REGN& other;
    bool may_join;
  } cases[] = {
      {"side by side", free, add_text(text.root), true},
      {"in a frame", free, add_text(add_outer(text.root, BOX_REGN)), false},
      {"in a container of unknown kind", free, add_text(add_outer(text.root, CONT_REGN)), false},
      {"in a typed container", free, add_text(typed), true},
      {"in and out of a cell", free, in_cell, false},
      {"in one cell", add_text(column), in_cell, true},
      {"in two cells", add_text(add_outer(table, CELL_REGN)), in_cell, false},
  };
  for (const auto& [what, region, other, may_join] : cases) {
    EXPECT_EQ(regions_may_join(region, other), may_join) << what;
    // The answer must not depend on which region is passed first.
    EXPECT_EQ(regions_may_join(other, region), may_join) << what;
  }
}

TEST(RegionPairTest, TheGapIsTakenBetweenLinesOfOneRow) {
  TextPage text;
  const POLY_REGN& region = text.add_text({{0, 0, 400, 30}, {0, 40, 200, 70}, {0, 200, 100, 230}});
  const struct {
    const char* what;
    I2BOX line;
    int gap;
  } cases[] = {
      {"level", {250, 42, 500, 72}, 50},
      {"overlapping", {150, 42, 500, 72}, -50},
      {"touching two rows a little", {250, 62, 500, 92}, 50},
      {"between the rows, past the shorter one", {300, 100, 500, 130}, 200},
  };
  for (const auto& [what, line, gap] : cases) {
    EXPECT_EQ(region_line_gap(region, text.add_text({line})), gap) << what;
  }
  // A region without lines has no gap to measure and gets the largest 16-bit value.
  EXPECT_EQ(region_line_gap(region, add_region(text.root, TEXT_REGN, {0, 0, 9, 9})), 32767);
}

TEST(RegionPairTest, NarrowColumnsBelongToTheNearestWideText) {
  TextPage text;
  const POLY_REGN& numbers = text.add_text({{100, 100, 140, 130}, {100, 140, 140, 170}});
  // Nearest to the numbers but only 150 wide, so it is passed over.
  text.add_text({{150, 100, 300, 170}});
  POLY_REGN& far = text.add_text({{400, 90, 900, 180}});
  EXPECT_EQ(right_neighbour_region(numbers, text.page.text_regions), &far) << "the nearer one is too narrow";
  POLY_REGN& near = text.add_text({{160, 90, 600, 180}});
  EXPECT_EQ(right_neighbour_region(numbers, text.page.text_regions), &near);
  // A region marked as a narrow column can't be the wide text, whatever its real width, so the
  // answer falls back to the farther one.
  near.set_flags(RegionFlag::narrow_column, true);
  EXPECT_EQ(right_neighbour_region(numbers, text.page.text_regions), &far);
}

}  // namespace
}  // namespace tevk
