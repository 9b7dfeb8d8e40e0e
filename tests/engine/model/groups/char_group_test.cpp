/*
 * Checks what is measured on a group of outlines (boxes, gaps, stroke widths, slant) and what
 * freeing and turning do to a group. Shapes are plain rectangles or are painted by a function and
 * traced, then gathered into a group. The outlines stay owned by the vector in the test, so that
 * vector has to live as long as its group is measured. Slant depends on line rows that are set
 * beforehand, and a change of those rows discards a slant measured earlier. Rows grow downwards,
 * so a stroke that goes up has a negative y.
 */
#include "engine/model/groups/char_group.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/outline_node.h"
#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

// Appending to the outline list does not touch the box, so it is widened here outline by outline,
// starting from the box group_init gives.
CHAR_GROUP* group_of(const Outlines& outlines) {
  CHAR_GROUP* group = group_init();
  for (const auto& outline : outlines) {
    group->outlines.append_at_end(outline.get());
    group->box |= outline->box;
  }
  return group;
}

// Gives the group one result over itself with a single choice, so that the slant can be measured
// knowing which letter was read.
void read_as(CHAR_GROUP& group, char16_t code) {
  CHAR_RESULT* result = result_init_span(&group, nullptr, group.box, 1, 0);
  result->choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, code)));
  group.starting_results.append_at_end(result);
}

TEST(CharGroup, LeavesNoTraceInOtherListsWhenFreed) {
  DLIST<CHAR_GROUP> groups;
  for (int i = 0; i < 3; ++i) groups.append_at_end(group_init());
  CHAR_GROUP* first = groups.front();
  CHAR_GROUP* middle = groups.next_of(first);
  CHAR_GROUP* last = groups.back();
  // The result starts at the first group and ends before the middle one, so two groups are
  // concerned when the first is freed.
  CHAR_RESULT* result = result_init_span(first, middle, {}, 1, 0);
  first->starting_results.append_at_end(result);
  // Both groups share one link object. Freeing the middle group must therefore also reset the
  // pointer in its twin, which would otherwise dangle.
  middle->link = last->link = new CLUMP_LINK;
  middle->link->clump = middle;
  middle->link->twin = last;

  // A group is taken out of its list before it is freed; the list would otherwise still run
  // through it.
  groups.remove(first);
  group_free(first);
  EXPECT_TRUE(middle->ending_results.empty());
  EXPECT_EQ(result->end_group, middle) << "who still holds the result can read it";
  groups.remove(middle);
  group_free(middle);
  EXPECT_EQ(last->link, nullptr);
  group_list_clear(groups);
}

TEST(CharGroup, TurnsWithThePage) {
  CHAR_GROUP* group = group_init();
  group->box = {10, 20, 30, 60};
  group->band_top = 20;
  group->band_bottom = 60;
  // The size is that of the page before the turn. With a height of 200, rows 20 to 60 become
  // columns 200 - 60 = 140 to 180, and columns 10 to 30 become rows. The band follows the rows and
  // so holds columns afterwards.
  group_rotate(*group, Turn::Right, {100, 200});
  EXPECT_EQ(group->box, I2BOX(140, 10, 180, 30));
  EXPECT_EQ(group->band_top, 140);
  EXPECT_EQ(group->band_bottom, 180);
  // Turning back needs the size of the turned page, 200 by 100, to give the first box again.
  group_rotate(*group, Turn::Left, {200, 100});
  EXPECT_EQ(group->box, I2BOX(10, 20, 30, 60));
  EXPECT_EQ(group->band_top, 20);
}

TEST(CharGroup, MeasuresItsOutlines) {
  Outlines outlines;
  outlines.push_back(make_rectangle({0, 0, 10, 20}));
  outlines.push_back(make_rectangle({14, 0, 24, 20}));
  CHAR_GROUP* group = group_of(outlines);
  EXPECT_EQ(group_area(*group), 400);
  EXPECT_EQ(group_perimeter(*group), 120);
  // Two rectangles of 10 by 20 have a perimeter of 60 and an area of 200 each. The square of the
  // summed perimeter is divided by 16 times the area times the number of outlines: 14400 / 12800 =
  // 1.125.
  EXPECT_FLOAT_EQ(group_compactness(*group), 120.0f * 120 / (16 * 400 * 2));
  EXPECT_DOUBLE_EQ(group_mean_outline_measure(*group), 12.0);
  EXPECT_FALSE(group_is_compact(*group));
  // Without outlines there is no area to divide by, and the measure is 0.
  EXPECT_EQ(group_compactness(*group_init()), 0);

  I2BOX rows;
  // Both rectangles cross rows 5 to 8, so the columns run from 0 to 24 while the rows stay those
  // asked for.
  group_horizontal_extent_in_rows(*group, 5, 8, rows);
  EXPECT_EQ(rows, I2BOX(0, 5, 24, 8));
  I2BOX columns;
  // The first rectangle ends at column 10, before the columns asked for, so the box is that of the
  // second alone.
  group_vertical_extent_in_columns(*group, 12, 30, columns);
  EXPECT_EQ(columns, I2BOX(14, 0, 24, 20));

  Outlines further;
  further.push_back(make_rectangle({30, 5, 33, 9}));
  CHAR_GROUP* next = group_of(further);
  EXPECT_EQ(group_centre_gap(*group, *next, {0, -1}), 6);
  const OutlineDistance nearest = group_outline_distance(*group, *next);
  EXPECT_EQ(nearest.square, 36);
  EXPECT_EQ(nearest.there.x - nearest.here.x, 6);
  // With nothing to measure to, the square distance is the largest 32-bit integer, which loses
  // against any real distance when the smallest is sought.
  EXPECT_EQ(group_outline_distance(*group, *group_init()).square, 0x7FFFFFFF);

  EXPECT_EQ(group_lower_reference_row(*next), 9);
  // The rectangle still belongs to the vector, so the list lets go of it without freeing it. The
  // two taller outlines then move the reference row from 9 to 20.
  next->outlines.shallow_clear();
  group_move_outline_boxes(*next, group->outlines);
  EXPECT_EQ(group_lower_reference_row(*next), 20);
}

TEST(CharGroup, TellsWhichEndOfAQuoteIsWider) {
  auto wedge = [](bool wide_below) {
    CImage image = painted_image(20, 30, [=](double x, double y) {
      // Half the width at a row: at row 8 the shape that widens downwards has 2 columns on either
      // side of column 10, at row 24 it has 6. The other shape mirrors this.
      const double half = wide_below ? y / 4 : (30 - y) / 4;
      return std::abs(x - 10) < half && y > 2 && y < 28;
    });
    return traced(image);
  };
  const Outlines below = wedge(true);
  const Outlines above = wedge(false);
  Outlines even;
  even.push_back(make_rectangle({0, 0, 5, 20}));
  EXPECT_EQ(group_quote_orientation(*group_of(below)), -1);
  EXPECT_EQ(group_quote_orientation(*group_of(above)), 1);
  EXPECT_EQ(group_quote_orientation(*group_of(even)), 0);
}

// Letters of 60 rows whose strokes lean one column in `rows`; 0 stands upright.
Outlines letter(char16_t code, double rows) {
  CImage image = painted_image(120, 90, [=](double x, double y) {
    // Row 70, the base line, stays in place. With 4 rows per column, row 10 is looked up 15
    // columns further left, so the ink at the top stands 15 columns further right.
    if (rows != 0) x += (y - 70) / rows;
    const bool in_line = y > 10 && y < 70;
    const bool left = x > 30 && x < 38;
    const bool right = x > 62 && x < 70;
    switch (code) {
      case u'l':
        return in_line && left;
      case u'H':
        return in_line && (left || right || (x > 30 && x < 70 && y > 36 && y < 43));
      case u'n':
        return in_line && y > 30 && (left || right || (x > 30 && x < 70 && y < 37));
      default: {  // round letters
        // A ring with radii of 18 and 20 around (50, 50), reaching from row 30 to the base line.
        // Below 0.5 lies the hole.
        const double square = std::pow((x - 50) / 18, 2) + std::pow((y - 50) / 20, 2);
        return square < 1 && square > 0.5;
      }
    }
  });
  return traced(image);
}

TEST(GroupSlant, IsThatOfTheLettersStrokes) {
  for (char16_t code : {u'l', u'H', u'n', u'o', u'e'}) {
    for (int rows : {0, 4}) {
      const Outlines outlines = letter(code, rows);
      CHAR_GROUP* group = group_of(outlines);
      group_set_line_metrics(*group, {.base = 70, .second = 85, .mean = 30, .top = 10});
      read_as(*group, code);
      const I2COORD slant = group_slant(*group);
      // An upright letter gives (0, -1) exactly; a leaning one gives one column over about 4 rows
      // upwards, with one row of tolerance.
      EXPECT_EQ(slant.x, rows != 0) << static_cast<char>(code);
      EXPECT_NEAR(slant.y, rows == 0 ? -1 : -rows, rows == 0 ? 0 : 1) << static_cast<char>(code);
    }
  }
}

TEST(GroupSlant, IsMeasuredOnceForTheSameRows) {
  const Outlines outlines = letter(u'l', 4);
  CHAR_GROUP* group = group_of(outlines);
  // (-1, 0) stands for a slant that has not been measured since the rows last changed.
  EXPECT_EQ(group_cached_slant(*group), I2COORD(-1, 0));
  const LineRows rows{.base = 70, .second = 85, .mean = 30, .top = 10};
  EXPECT_TRUE(group_set_line_metrics(*group, rows));
  const I2COORD slant = group_slant(*group);
  EXPECT_EQ(slant.x, 1);
  // Setting the same rows again reports no change and keeps the slant, while moving the base by a
  // single row discards it.
  EXPECT_FALSE(group_set_line_metrics(*group, rows));
  EXPECT_EQ(group_cached_slant(*group), slant);
  group_set_line_metrics(*group, {.base = 71, .second = 85, .mean = 30, .top = 10});
  EXPECT_EQ(group_cached_slant(*group), I2COORD(-1, 0));
}

TEST(GroupMeasures, TellHowWideStrokesAre) {
  // A frame of 60 by 40 pixels with sides of 6.
  CImage image = painted_image(
      70, 50, [](double x, double y) { return x < 60 && y < 40 && (x < 6 || x > 54 || y < 6 || y > 34); });
  const Outlines outlines = traced(image);
  const CHAR_GROUP& frame = *group_of(outlines);
  for (Axis lines : {Axis::horizontal, Axis::vertical}) {
    // Runs are measured along both axes, and the sides of 6 pixels must outweigh the long runs
    // along the frame's own bars.
    const RunWidths widths = group_run_width_stats(frame, lines);
    EXPECT_EQ(widths.mean, 6);
    EXPECT_GT(widths.share, 0.8);
  }
  EXPECT_NEAR(group_stroke_ratio(frame), 6, 0.5);
  // The longer side of the frame divided by the width of its strokes.
  EXPECT_EQ(group_stroke_depth_ratio(frame), 60 / 6);
  EXPECT_EQ(group_stroke_depth_ratio(*group_init()), 0);
}

TEST(GroupMeasures, FindTheGapOnTheNarrowestRow) {
  // An L before a block that stands over its foot, and one below both.
  CImage image = painted_image(60, 60, [](double x, double y) {
    return (x < 5 && y < 30) || (x < 20 && y > 25 && y < 30) || (x > 22 && x < 30 && y < 20) || y > 50;
  });
  const Outlines outlines = traced(image);
  std::vector<CHAR_GROUP*> groups;
  for (const auto& outline : outlines) groups.push_back(group_init_from_outline(outline.get()));
  // Sorts by top row, then by left column. The image is 60 wide, so a column never outweighs the
  // factor of 100 for a row.
  std::ranges::sort(groups, {}, [](const CHAR_GROUP* group) { return group->box.top * 100 + group->box.left; });
  // The two share rows 0 to 20, where the L ends at column 5 and the block starts at 22. The foot
  // of the L reaches column 20, but only on rows the block does not have, so the boxes alone would
  // give 2.
  EXPECT_EQ(group_row_gap(*groups[0], *groups[1]), 17);
  // The block and the bar below share no row with one another, nor does the L with the bar; 32767
  // says that there is no gap to measure.
  EXPECT_EQ(group_row_gap(*groups[0], *groups[2]), 32767);
  EXPECT_EQ(group_row_gap(*groups[0], *groups[0]), 0);
  EXPECT_LT(group_vertical_centre_compare(groups[1], groups[2]), 0);
}

}  // namespace
}  // namespace tevk
