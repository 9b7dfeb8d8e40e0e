/*
 * Checks when neighbouring groups are joined into one because they are pieces of a single shape.
 * The cases give rectangles of ink and the number of groups that must be left. Each is also run
 * with x and y swapped, so the rules have to work alike in both directions. Besides the count, the
 * tests check that no outline gets lost and that a group's box stays the union of its outlines'
 * boxes.
 */
#include "engine/decomp/fragment_joining.h"

#include <gtest/gtest.h>

#include <vector>

#include "tests/engine/decomp/clump_page.h"

namespace tevk {
namespace {

struct Case {
  const char* what;
  std::vector<I2BOX> pieces;
  std::size_t groups;  // left after joining
};

std::vector<I2BOX> specks_in_frame(int count) {
  std::vector<I2BOX> pieces = {{100, 100, 104, 160}, {100, 160, 160, 164}};  // an L, whose box holds the specks
  // Specks of 3 by 3 pixels, six to a row: number 7 starts at 118, 114.
  for (int i = 0; i < count; ++i)
    pieces.push_back({110 + 8 * (i % 6), 104 + 10 * (i / 6), 113 + 8 * (i % 6), 107 + 10 * (i / 6)});
  return pieces;
}

class FragmentJoiningTest : public testing::TestWithParam<Case> {};

TEST_P(FragmentJoiningTest, JoinsThePiecesOfOneShape) {
  for (const bool turned : {false, true}) {
    ClumpPage page(400, 400);
    I2BOX all;
    for (const I2BOX& piece : GetParam().pieces) {
      const I2BOX box = turned ? I2BOX(piece.top, piece.left, piece.bottom, piece.right) : piece;
      page.ink(box.left, box.top, box.width(), box.height());
      all |= box;
    }
    page.find_clumps();
    const std::size_t outlines = page.clumps.size();
    join_clump_fragments(page.box(), page.clumps, 300);
    EXPECT_EQ(page.clumps.size(), GetParam().groups) << "turned: " << turned;
    std::size_t kept = 0;
    for (const CHAR_GROUP* clump : page.clumps) {
      I2BOX box;
      for (const POLY_STEP* outline : clump->outlines) box |= outline->box;
      EXPECT_EQ(clump->box, box);
      kept += clump->outlines.size();
    }
    EXPECT_EQ(kept, outlines);
  }
}

// The first three cases keep a gap of one pixel and change one thing at a time: a stem of 18
// beside a bow of 20 rows is joined, but not with equal heights or a bow 30 wide. The 24 specks
// and the L stay 25 groups. Tests are named by index because the descriptions contain spaces,
// which test names can't.
INSTANTIATE_TEST_SUITE_P(
    Pieces, FragmentJoiningTest,
    testing::Values(Case{"a stem beside a higher bow", {{100, 101, 106, 119}, {107, 100, 117, 120}}, 1},
                    Case{"two letters of equal height", {{100, 100, 106, 120}, {107, 100, 117, 120}}, 2},
                    Case{"a letter beside a taller, wider one", {{100, 101, 106, 119}, {107, 100, 137, 120}}, 2},
                    Case{"a few specks in a shape", specks_in_frame(6), 1},
                    Case{"a texture in a shape", specks_in_frame(24), 25}),
    [](const auto& info) { return std::to_string(info.index); });

TEST(FragmentJoiningTest, OnePlainPieceMakesTheGroupPlain) {
  ClumpPage page(400, 400);
  page.ink(100, 101, 6, 18);
  page.ink(107, 100, 10, 20);
  page.find_clumps();
  // The pieces are those of the first case above, so they do join, and the stem must take over the
  // other's tag and class.
  page.at(100, 101).set_tag(0);
  page.at(107, 100).set_tag(1);
  page.clump(100, 101).shape_class = 0;
  join_clump_fragments(page.box(), page.clumps, 300);
  EXPECT_EQ(page.at(100, 101).get_tag(), 1);
  EXPECT_EQ(page.clumps.front()->shape_class, 1);
}

}  // namespace
}  // namespace tevk
