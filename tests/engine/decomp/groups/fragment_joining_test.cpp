/*
 * Checks which groups are joined as pieces of one shape. Boxes are drawn, traced into one group
 * per outline and joined, once as they stand and once with x and y swapped. No outline may be
 * lost, and a joined group needs a box and a result that cover its outlines.
 */
#include "engine/decomp/groups/fragment_joining.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

struct Case {
  const char* what;
  std::vector<I2BOX> pieces;
  std::size_t groups;  // left after joining
};

std::vector<I2BOX> specks_in_frame(int count) {
  // The two boxes touch and so trace as one outline. The specks lie inside its box in lines of
  // six, 8 apart across and 10 down.
  std::vector<I2BOX> pieces = {{100, 100, 104, 160}, {100, 160, 160, 164}};  // an L, whose box holds the specks
  for (int i = 0; i < count; ++i)
    pieces.push_back({110 + 8 * (i % 6), 104 + 10 * (i / 6), 113 + 8 * (i % 6), 107 + 10 * (i / 6)});
  return pieces;
}

TEST(FragmentJoiningTest, JoinsThePiecesOfOneShape) {
  // Stem and bow differ by one pixel at the top and at the bottom; at equal height, or with a
  // neighbour 30 wide instead of 10, the groups stay apart. Six specks join the L, while 24 stay
  // and with it make 25.
  const Case cases[] = {{"a stem beside a higher bow", {{100, 101, 106, 119}, {107, 100, 117, 120}}, 1},
                        {"two letters of equal height", {{100, 100, 106, 120}, {107, 100, 117, 120}}, 2},
                        {"a letter beside a taller, wider one", {{100, 101, 106, 119}, {107, 100, 137, 120}}, 2},
                        {"a few specks in a shape", specks_in_frame(6), 1},
                        {"a texture in a shape", specks_in_frame(24), 25}};
  for (const Case& shape : cases) {
    for (const bool turned : {false, true}) {
      SCOPED_TRACE(std::string(shape.what) + (turned ? ", turned" : ""));
      ClumpPage page(400, 400);
      for (const I2BOX& piece : shape.pieces) {
        const I2BOX box = turned ? I2BOX(piece.top, piece.left, piece.bottom, piece.right) : piece;
        page.ink(box.left, box.top, box.width(), box.height());
      }
      page.find_clumps();
      const std::size_t outlines = page.clumps.size();
      // The results are made before the joining, so that one left over from a single piece would
      // show by its box.
      for (CHAR_GROUP* clump : page.clumps) group_add_result(clump, nullptr);
      join_clump_fragments(page.box(), page.clumps, 300);
      EXPECT_EQ(page.clumps.size(), shape.groups);
      std::size_t kept = 0;
      for (const CHAR_GROUP* clump : page.clumps) {
        I2BOX box;
        for (const POLY_STEP* outline : clump->outlines) box |= outline->box;
        EXPECT_EQ(clump->box, box);
        EXPECT_EQ(clump->starting_results.front()->box, box) << "it is read whole";
        kept += clump->outlines.size();
      }
      EXPECT_EQ(kept, outlines);
    }
  }
}

// These are the stem and bow that join above, tagged 0 and 1; the joined group and the outline
// tagged 0 both end up with 1.
TEST(FragmentJoiningTest, OnePlainPieceMakesTheGroupPlain) {
  ClumpPage page(400, 400);
  page.ink(100, 101, 6, 18);
  page.ink(107, 100, 10, 20);
  page.find_clumps();
  page.at(100, 101).set_tag(0);
  page.at(107, 100).set_tag(1);
  page.clump(100, 101).shape_class = 0;
  join_clump_fragments(page.box(), page.clumps, 300);
  EXPECT_EQ(page.at(100, 101).get_tag(), 1);
  EXPECT_EQ(page.clumps.front()->shape_class, 1);
}

}  // namespace
}  // namespace tevk
