/*
 * Sets three upright strokes in a row, widens only the middle one and asks where the chopper would
 * cut it, so that the answers differ by that width alone.
 */
#include "engine/chop/stem_chopper.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// The column at which the second of three strokes is cut, 0 for none. The others are four pixels wide.
int cut_column(int width) {
  POLY_REGN region;
  CHAR_RESULT* middle = nullptr;
  for (const int left : {0, 20, 40}) {
    POLY_STEP* outline = make_rectangle({left, 0, left + (left == 20 ? width : 4), 30}).release();
    region.add_child(outline);
    CHAR_GROUP* group = group_init_from_outline(outline);
    group_set_line_metrics(*group, {.base = 30, .second = 36, .mean = 6, .top = 0});
    region.groups.append_at_end(group);
    CHAR_RESULT* result = group_add_result(group, nullptr);
    if (left == 20) middle = result;
  }
  const ChopperInput input{*middle, region.groups};
  const auto cut = stemchop_chop_blob(input, result_render(*middle, region.groups, {1, 1, 1, 1}));
  // The test for a double stem must agree with the cut at each width tried.
  EXPECT_EQ(has_double_stem(*middle, region.groups), cut.has_value());
  // 0 can stand for no cut because the middle stroke begins at column 20.
  return cut ? cut->start.x : 0;
}

TEST(StemChopper, CutsStrokesThatAreTwo) {
  EXPECT_EQ(cut_column(4), 0);
  // Six columns from 20 on are cut at 20 + 3, eight at 20 + 4, which is the middle of the stroke.
  EXPECT_EQ(cut_column(6), 23);
  EXPECT_EQ(cut_column(8), 24);
  EXPECT_EQ(cut_column(15), 0) << "no stroke";
}

}  // namespace
}  // namespace tevk
