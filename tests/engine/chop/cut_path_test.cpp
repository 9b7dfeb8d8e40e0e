/*
 * Checks where find_cut_path cuts a bitmap in two, and when it finds no cut. The fixture owns the
 * pixels, ink fills rectangles in them, and each test asks for a cut in several modes. A cut is
 * given as a starting point and a direction.
 */
#include "engine/chop/cut_path.h"

#include <gtest/gtest.h>

#include <vector>

namespace tevk {
namespace {

/// 30 columns and 20 rows, with a margin.
class CutPaths : public testing::Test {
 protected:
  CutPaths() : pixels_(22) {
    bitmap_.width = 30;
    bitmap_.height = 20;
    bitmap_.left_skip = bitmap_.right_skip = bitmap_.top_skip = bitmap_.bottom_skip = 1;
    bitmap_.data = pixels_.data();
    // A row is 30 columns and a margin column on each side, 32 bits or 4 bytes. The 20 rows and
    // two margin rows make 22.
    bitmap_.data_size = 4 * 22;
  }
  void ink(int left, int top, int right, int bottom) {
    for (int y = top; y < bottom; ++y) {
      // The margin takes the highest bit, so column 0 is bit 30 and column 29 is bit 1. Row y lies
      // in word y + 1 for the same reason.
      for (int x = left; x < right; ++x) pixels_[y + 1] |= uint32_t{1} << (30 - x);
    }
  }

  VP_BITMAP bitmap_;

 private:
  std::vector<uint32_t> pixels_;
};

TEST_F(CutPaths, LeadThroughTheLeastInk) {
  ink(0, 0, 12, 20);
  ink(18, 0, 30, 20);
  // Two blocks are joined by a bridge one row high. The first two modes cut from the bottom, row
  // 20, up through the whole height, and meet ink in the bridge alone. The bridge modes cut just
  // from row 12 to row 10, at any column of the gap.
  ink(12, 10, 18, 11);
  for (const CutPathMode mode : {kLeastExtent, kLeastInk}) {
    const std::optional<CutPath> cut = find_cut_path(bitmap_, 2, mode);
    ASSERT_TRUE(cut) << mode;
    EXPECT_EQ(cut->start, I2COORD(17, 20)) << mode;
    EXPECT_EQ(cut->direction, I2COORD(0, -20)) << mode;
  }
  for (const CutPathMode mode : {kThinnerBridges, kThinnestBridge}) {
    const std::optional<CutPath> cut = find_cut_path(bitmap_, 2, mode);
    ASSERT_TRUE(cut) << mode;
    EXPECT_EQ(cut->start.y, 12) << mode << ": just below the bridge";
    EXPECT_EQ(cut->direction, I2COORD(0, -2)) << mode;
    EXPECT_TRUE(12 <= cut->start.x && cut->start.x < 18) << mode;
  }
}

TEST_F(CutPaths, LeaveTwoPiecesOnBothSidesOfABridge) {
  // A "u" whose stems join below, and a bar.
  ink(0, 0, 4, 20);
  // The stems are joined in rows 16 to 20, so the "u" stays one piece when the thin bridge to the
  // bar is cut.
  ink(8, 0, 12, 20);
  ink(4, 16, 8, 20);
  ink(18, 0, 30, 20);
  ink(12, 10, 18, 11);
  for (const CutPathMode mode : {kThinnerBridges, kThinnestBridge})
    EXPECT_TRUE(find_cut_path(bitmap_, 2, mode)) << mode;
  ink(14, 2, 16, 4);
  for (const CutPathMode mode : {kThinnerBridges, kThinnestBridge})
    EXPECT_FALSE(find_cut_path(bitmap_, 2, mode)) << mode << ": a speck is a third piece";
}

TEST_F(CutPaths, AreNoneWhereNothingCanBeParted) {
  EXPECT_FALSE(find_cut_path(bitmap_, 2, kLeastInk)) << "no ink";
  ink(0, 0, 30, 20);
  for (const CutPathMode mode : kCutPathModes) EXPECT_FALSE(find_cut_path(bitmap_, 2, mode)) << mode;
  EXPECT_FALSE(find_cut_path(bitmap_, 0, kLeastInk));
  bitmap_.data_size = 80;
  EXPECT_FALSE(find_cut_path(bitmap_, 2, kLeastInk)) << "rows are missing";
}

}  // namespace
}  // namespace tevk
