/*
 * Checks how empty bands of a cell map are cut out as gaps between blocks. `cut` turns a drawing
 * into the two maps that the code needs, runs it, and draws the gaps back in, so that expected
 * results can be written as pictures. The tests cover the least size of a gap, the bands at the
 * edges, and repeated cutting.
 */
#include "engine/decomp/gaps/gap_cutting.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace tevk {
namespace {

using Picture = std::vector<std::string>;

/// The picture's '#' are occupied. Afterwards '-' stands for the cells of gaps. Cells of the given class hold 't'.
Picture cut(Picture picture) {
  const int width = static_cast<int>(picture[0].size()), height = static_cast<int>(picture.size());
  std::vector<uint8_t> classes, occupied;
  for (const std::string& row : picture) {
    for (char letter : row) {
      classes.push_back(letter == 't' ? cell::text : 0);
      occupied.push_back(letter == '#');
    }
  }
  // Both maps are views of the vectors' memory, stored row by row, so the vectors must be complete
  // by now. Gaps are written into `occupied`, which held just 0 and 1 before.
  cut_map_gaps({classes.data(), width, height}, cell::text, {0, 0, width, height}, {occupied.data(), width, height});
  for (int i = 0; i < width * height; ++i) {
    if (occupied[i] == kGapCell) picture[i / width][i % width] = '-';
  }
  return picture;
}

Picture rows(int count, const std::string& row) { return Picture(count, row); }
Picture operator+(Picture a, const Picture& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}

TEST(GapCuttingTest, FourEmptyRowsPart) {
  const Picture text = rows(20, "######");
  EXPECT_EQ(cut(text + rows(3, "......") + text), text + rows(3, "......") + text);
  // A cell of the given class doesn't stop the gap, but isn't marked as part of it either.
  EXPECT_EQ(cut(text + rows(4, "...t..") + text), text + rows(4, "---t--") + text);
}

TEST(GapCuttingTest, BandsAtTheSidesAlwaysCount) {
  EXPECT_EQ(cut(rows(1, "...") + rows(5, "###") + rows(2, "...")), rows(1, "---") + rows(5, "###") + rows(2, "---"));
}

TEST(GapCuttingTest, HighRunsPartIntoColumnsToo) {
  const std::string columns = "####........####";
  const std::string parted = "####--------####";
  // Ten rows are too low for a split into columns, even with eight empty ones between; eleven are
  // enough.
  EXPECT_EQ(cut(rows(10, columns)), rows(10, columns));
  EXPECT_EQ(cut(rows(11, columns)), rows(11, parted));
  // The higher the columns, the narrower a gap may be.
  EXPECT_EQ(cut(rows(50, "####...####")), rows(50, "####...####"));
  EXPECT_EQ(cut(rows(50, "####....####")), rows(50, "####----####"));
}

TEST(GapCuttingTest, PiecesAreCutAgainAlongTheOtherAxis) {
  const std::string left = "####............", both = "####........####", right = "............####";
  // Only the right column has a gap between rows.
  const Picture page = rows(12, both) + rows(5, left) + rows(12, both);
  // The left column is solid for all 29 rows, so no row is empty across the page. Only after the
  // cut between the columns can the five empty rows on the right be found.
  EXPECT_EQ(cut(page), rows(12, "####--------####") + rows(5, "####------------") + rows(12, "####--------####"));
}

}  // namespace
}  // namespace tevk
