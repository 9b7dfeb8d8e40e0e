/*
 * Prints ten characters whole, broken into columns or touching, and compares the two flags that
 * detect_dot_matrix leaves on the region.
 */
#include "engine/blocking/pitch/dot_matrix.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/pitch/typed_text.h"

namespace tevk {
namespace {

/// Ten characters of `pieces` columns of ink, one pixel apart.
void print_broken(BlockRegion& region, int pieces, int pitch) {
  BK_LINE& line = region.add_line({.count = 0});
  for (int i = 0; i < 10; ++i) {
    for (int piece = 0; piece < pieces; ++piece) {
      // Four pieces are 23 / 4 = 5 wide and step by 6, so the last one ends at 18 + 5 = 23, the
      // width of an unbroken character.
      const int width = 23 / pieces, left = 100 + i * pitch + piece * (width + 1);
      line_add_component(line, block({left, 70, left + width, 100}));
    }
  }
  finish_figures(region);
}

TEST(DotMatrix, IsPrintWhoseCharactersAreBrokenButStandApart) {
  // A pitch of 30 leaves 7 pixels between characters, against 1 inside a broken one. A pitch of 23
  // leaves none, so the last case has no separate cells.
  constexpr struct {
    int pieces, pitch;
    bool separate, dotted;
  } kCases[] = {{1, 30, true, false}, {4, 30, true, true}, {1, 23, false, false}};
  for (const auto& [pieces, pitch, separate, dotted] : kCases) {
    BlockRegion region;
    print_broken(region, pieces, pitch);
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region);
    detect_dot_matrix(regions, 300);
    EXPECT_EQ(region.test_flags(RegionFlag::separate_cells), separate) << pieces << ' ' << pitch;
    EXPECT_EQ(region.test_flags(RegionFlag::dot_matrix), dotted) << pieces << ' ' << pitch;
  }
}

}  // namespace
}  // namespace tevk
