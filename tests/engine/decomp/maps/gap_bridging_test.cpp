/*
 * Checks how gaps between pictures are filled in a cell map, first along single rows, then over
 * rows and columns together. A last test marks those bridged cells that have a label in a coarser
 * image.
 */
#include "engine/decomp/maps/gap_bridging.h"

#include <gtest/gtest.h>

#include "host/image/image.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

std::string bridged(const std::string& row) {
  PictureMap map({row});
  bridge_map_gaps(map.maps().classes);
  return map.picture()[0];
}

TEST(GapBridgingTest, ShortGapsBetweenPicturesAreBridged) {
  const std::string longest(18, '.');
  // A gap of 18 cells is filled and one of 19 isn't. Doubtful cells are bridged over, but lines
  // and text stop it.
  const std::pair<std::string, std::string> cases[] = {
      {"p" + longest + "s", "p" + std::string(18, 'v') + "s"},
      {"p" + longest + ".s", "p" + longest + ".s"},
      {"p..d...p", "pvvdvvvp"},
      {"p..|..p", "p..|..p"},
      {"p..t..p", "p..t..p"},
      {"p..a.s.p", "p..a.svp"},
      {"pt..p", "pt..p"},
      {"..p..", "..p.."},
  };
  for (const auto& [before, after] : cases) EXPECT_EQ(bridged(before), after);
}

TEST(GapBridgingTest, ColumnsAreBridgedAfterRows) {
  PictureMap map({"p...p", ".....", ".....", "..p..", "....."});
  bridge_map_gaps(map.maps().classes);
  // The v in the top row is the upper end of the gap in the middle column, so columns could not be
  // bridged first.
  EXPECT_EQ(map.picture(), (Picture{"pvvvp", "..v..", "..v..", "..p..", "....."}));
}

TEST(GapBridgingTest, BridgedCellsWithALabelBecomeSpecks) {
  CImage labels(3, 2, 8);  // of 16 pixels
  // This label covers 16 to 32 both ways, which is columns 1 and 2 and rows 1 and 2 of a map
  // starting at 8. The empty cell among them stays empty.
  labels.row(1)[1] = 2;
  PictureMap map({"vvvvvvvv", "..vvv...", "vvvvvvvv"}, {8, 8});
  mark_bridged_ink_cells(map.maps(), PIXELS(&labels), 16);
  EXPECT_EQ(map.picture(), (Picture{"vvvvvvvv", "..wvv...", "vwwvvvvv"}));
}

}  // namespace
}  // namespace tevk
