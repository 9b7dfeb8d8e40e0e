/*
 * Recuts the members of a line of fixed pitch at the boundaries of its cells and compares their
 * left edges afterwards. The tests write pitch_gaps by hand once make_lines has built the line,
 * then set the region's flag and pitch, which eggslice_regions goes by.
 */
#include "engine/blocking/pitch/cell_recutting.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/drawn_region.h"

namespace tevk {
namespace {

TEST(CellRecutting, CutsWhatCrossesABoundaryAndJoinsWhatStandsInOneCell) {
  // A letter in a cell of its own, two that touch, and one in pieces.
  DrawnRegion region({{102, 70, 124, 100}, {132, 70, 186, 100}, {192, 70, 198, 100}, {202, 70, 216, 100}});
  BlockPage page(region);
  page.make_lines();
  BK_LINE& line = region.bk_line(0);
  line.pitch_gaps = {{100, PITCH_GAP::run_start},
                     {129, PITCH_GAP::white},
                     {159, PITCH_GAP::in_ink},
                     {189, PITCH_GAP::white},
                     {219, PITCH_GAP::white}};

  eggslice_regions(page.regions, nullptr, LineRefit::no);
  EXPECT_EQ(lefts_of(line.members), (std::vector{102, 132, 192, 202}));  // not of fixed pitch

  region.set_flags(RegionFlag::fixed_pitch, true);
  region.pitch = 30;
  eggslice_regions(page.regions, nullptr, LineRefit::yes);
  // The block from 132 to 186 is cut at the boundary 159. The pieces at 192 and 202 share the cell
  // from 189 to 219 and become one member.
  EXPECT_EQ(lefts_of(line.members), (std::vector{102, 132, 159, 192}));
  EXPECT_EQ(line.members.back()->box, I2BOX(192, 70, 216, 100));
  // Joining keeps both outlines and the cut adds one, so four become five.
  EXPECT_EQ(region.children.size(), 5);
}

TEST(CellRecutting, LeavesALetterWholeThatIsALittleWiderThanItsCell) {
  // The middle letter is 34 wide and passes its cell, 129 to 155, by 3 pixels on the left and 5 on
  // the right, too little to be cut off.
  DrawnRegion region({{102, 70, 124, 100}, {126, 70, 160, 100}, {166, 70, 182, 100}});
  BlockPage page(region);
  page.make_lines();
  BK_LINE& line = region.bk_line(0);
  line.pitch_gaps = {
      {100, PITCH_GAP::run_start}, {129, PITCH_GAP::white}, {155, PITCH_GAP::in_ink}, {185, PITCH_GAP::white}};
  region.set_flags(RegionFlag::fixed_pitch, true);
  region.pitch = 30;
  eggslice_regions(page.regions, nullptr, LineRefit::yes);
  EXPECT_EQ(lefts_of(line.members), (std::vector{102, 126, 166}));
}

}  // namespace
}  // namespace tevk
