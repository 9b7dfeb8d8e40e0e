#include "engine/model/outlines/scan_tables.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ScanTablesTest, GivesTheRunsOfEachRow) {
  const auto ring = make_rectangle({0, -2, 9, 4});
  ring->add_child(make_chain({3, 0}, "EESSWWNN").release());
  const SCANLINE_TABLE table = scanline_table_from_outline(*ring);
  EXPECT_TRUE(std::ranges::equal(table.row(-2), std::array{0, 9}));
  EXPECT_TRUE(std::ranges::equal(table.row(1), std::array{0, 3, 5, 9}));
  EXPECT_TRUE(std::ranges::equal(table.row(3), std::array{0, 9}));
  EXPECT_TRUE(table.row(-3).empty());
  EXPECT_TRUE(table.row(4).empty());
  EXPECT_EQ(table.pair_count(), 8);

  EXPECT_TRUE(scanline_table_from_outline(POLY_STEP()).row(0).empty());
  EXPECT_TRUE(SCANLINE_TABLE().row(0).empty());
}

}  // namespace
}  // namespace tevk
