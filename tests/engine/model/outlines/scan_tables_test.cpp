/*
 * Chains are turned into tables of runs, by rows or by columns, and read back line by line. A run
 * is a pair of start and end, holes split runs, and lines outside the table give an empty span.
 */
#include "engine/model/outlines/scan_tables.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ScanTablesTest, GivesTheRunsOfEachRow) {
  const auto ring = make_rectangle({0, -2, 9, 4});
  // The chain goes east first, against the direction of the ring, and encloses columns 3 and 4 in
  // rows 0 and 1. The ring takes it over through release.
  ring->add_child(make_chain({3, 0}, "EESSWWNN").release());
  const SCANLINE_TABLE table = scanline_table_from_outline(*ring);
  EXPECT_TRUE(std::ranges::equal(table.row(-2), std::array{0, 9}));
  EXPECT_TRUE(std::ranges::equal(table.row(1), std::array{0, 3, 5, 9}));
  EXPECT_TRUE(std::ranges::equal(table.row(3), std::array{0, 9}));
  EXPECT_TRUE(table.row(-3).empty());
  EXPECT_TRUE(table.row(4).empty());
  // Six rows, two of which are split by the hole: 4 + 2 * 2 = 8.
  EXPECT_EQ(table.pair_count(), 8);

  EXPECT_TRUE(scanline_table_from_outline(POLY_STEP()).row(0).empty());
  EXPECT_TRUE(SCANLINE_TABLE().row(0).empty());
}

TEST(ScanTablesTest, GivesTheRunsOfColumns) {
  const auto ring = make_rectangle({0, -2, 9, 4});
  ring->add_child(make_chain({3, 0}, "EESSWWNN").release());
  const SCANLINE_TABLE columns = scanline_table_from_outline(*ring, Axis::vertical);
  EXPECT_TRUE(std::ranges::equal(columns.row(0), std::array{-2, 4}));
  EXPECT_TRUE(std::ranges::equal(columns.row(4), std::array{-2, 0, 2, 4}));
  EXPECT_TRUE(columns.row(9).empty());

  const auto dot = make_rectangle({2, 10, 4, 12});
  ISLIST<POLY_STEP> outlines;
  // The list gets plain pointers; ring and dot stay with their owners, which must outlive it.
  outlines.append_at_end(ring.get());
  outlines.append_at_end(dot.get());
  // Only columns 3 and 4 are tabulated. Column 2 crosses both shapes but comes out empty.
  const SCANLINE_TABLE both = scanline_table_from_outlines(outlines, 3, 5, Axis::vertical);
  EXPECT_TRUE(std::ranges::equal(both.row(3), std::array{-2, 0, 2, 4, 10, 12}));
  EXPECT_TRUE(both.row(2).empty());
}

}  // namespace
}  // namespace tevk
