/*
 * Lays out coloured squares in a line and checks which palette entries the rows found among them
 * carry. The mode is a global, so the lambda sets it, collects the entries and puts it back to 1
 * before it answers.
 */
#include "engine/colour/layers/colour_rows.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/params/colour.h"

namespace tevk {
namespace {

/// Squares side by side in the colours of a palette: entries 0 and 1 lie far apart, 1 and 2 near each other.
ColourObjects squares(std::initializer_list<int> entries, int y) {
  constexpr int kSide = 30;
  ColourObjects found;
  found.palette[0] = {200, 30, 30};
  found.palette[1] = {20, 60, 190};
  found.palette[2] = {20, 70, 200};
  int x = 0;
  for (const int entry : entries) {
    auto* outline = new POLY_STEP;
    outline->box = {x, y, x + kSide, y + kSide};
    found.tree.append_at_end(outline);
    // The object points at the outline that was just put into the tree, so the two must be
    // returned together.
    found.objects.push_back({.outline = outline, .ink = kSide * kSide, .has_colour = true, .entry = entry});
    x += kSide + 5;
  }
  return found;
}

TEST(ColourRows, ArePartedWhereTheColourChangesUnlessTheyAreToStayWhole) {
  const ColourObjects found = squares({1, 1, 1, 2, 0, 0}, 100);
  const auto colours = [&found](int mode) {
    mrc_fg_new_layer = mode;
    std::vector<int> entries;
    for (const ColourRow& row : find_colour_rows(found, 300)) entries.push_back(row.entry);
    mrc_fg_new_layer = 1;
    return entries;
  };
  // Entry 2 is only 10 steps of green and blue from entry 1 and joins its row; entry 0 starts a
  // new one.
  EXPECT_EQ(colours(1), (std::vector{1, 0}));
  EXPECT_EQ(colours(3), std::vector{0}) << "no row stands before it";
}

}  // namespace
}  // namespace tevk
