/*
 * Checks that a group is split between outlines that stand beside each other, without a cut
 * through ink. make_cell builds a group from outlines and returns its result. cut then looks for a
 * place, compares the answer with has_separator_cut, splits the group, and writes where the first
 * piece ends and the second begins, as in "10|14".
 */
#include "engine/chop/separator_chopper.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

class SeparatorChopper : public testing::Test {
 protected:
  /// The result of a group of these outlines.
  template <class... Outlines>
  CHAR_RESULT& make_cell(Outlines... outline) {
    ISLIST<POLY_STEP> outlines;
    for (POLY_STEP* each : {outline.release()...}) {
      region_.add_child(each);
      outlines.append_at_end(each);
    }
    CHAR_GROUP* group = group_init();
    group_move_outline_boxes(*group, outlines);
    region_.groups.append_at_end(group);
    return *group_add_result(group, nullptr);
  }
  std::string cut(CHAR_RESULT& cell) {
    std::optional<ChopperCut> cut = sepchop_find_cut({cell, region_.groups});
    EXPECT_EQ(has_separator_cut(cell, region_.groups), cut.has_value());
    if (!cut) return "none";
    // The iterator has to stand at the group that is split.
    DLIST_ITERATOR<CHAR_GROUP> place(region_.groups, cell.first_group);
    const CHAR_GROUP* piece = sepchop_split(*cut, place, region_);
    // The box is read after the split, when the cell's first group has shrunk to the left piece.
    return std::to_string(cell.first_group->box.right) + (piece ? "|" + std::to_string(piece->box.left) : "");
  }

  POLY_REGN region_;
};

std::unique_ptr<POLY_STEP> block(int left, int top, int right, int bottom) {
  return make_rectangle({left, top, right, bottom});
}

/// Leans by a column in four rows.
std::unique_ptr<POLY_STEP> leaning_stroke(int left) {
  std::string down, up;
  for (int i = 0; i < 8; ++i) {
    down += "SSSSW";
    up += "ENNNN";
  }
  return make_chain({left + 8, 0}, down + "EEEE" + up + "WWWW");
}

TEST_F(SeparatorChopper, PartsOutlinesThatStandBesideEachOther) {
  EXPECT_EQ(cut(make_cell(block(0, 0, 10, 30))), "none") << "nothing to part";
  EXPECT_EQ(cut(make_cell(block(0, 0, 10, 30), block(14, 0, 24, 30))), "10|14");
  // The outlines come in mixed order, and the accent at columns 2 to 8 goes with the left block.
  EXPECT_EQ(cut(make_cell(block(14, 0, 24, 30), block(0, 0, 10, 30), block(2, -10, 8, -5))), "10|14") << "an accent";
  EXPECT_EQ(cut(make_cell(block(0, 10, 10, 30), block(4, 0, 9, 5))), "none") << "a dot over its letter";
  // The boxes of the strokes share columns 7 to 12, so no upright line parts them. Both lean
  // alike, and a slanted gap 2 columns wide runs between them.
  EXPECT_EQ(cut(make_cell(leaning_stroke(0), leaning_stroke(6))), "12|7");
}

}  // namespace
}  // namespace tevk
