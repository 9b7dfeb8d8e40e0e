/*
 * Checks which groups find_page_lines removes as parts of lines or as clutter, and which it leaves
 * in the region. The fixture fills the region with letters, each test adds marks of its own, and
 * others_left runs the pass and counts what remains beyond the letters.
 */
#include "engine/blocking/text_lines/page_line_pass.h"

#include <gtest/gtest.h>

#include "engine/blocking/text_lines/skew_lines.h"
#include "engine/model/outlines/chain_outline.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

/// Rows of letters, with an outline each, that the pass gives back to their region.
class PageLinePass : public testing::Test {
 protected:
  PageLinePass() {
    for (int row = 0; row < 6; ++row) {
      for (int i = 0; i < 30; ++i) add({100 + 30 * i, 100 + 60 * row, 120 + 30 * i, 130 + 60 * row});
    }
  }

  void add(const I2BOX& box) {
    CHAR_GROUP* group = region_.add(box);
    auto* outline = new POLY_STEP;
    outline->box = box;
    region_.add_child(outline);
    group->outlines.append_at_end(outline);
  }

  /// How many groups are left, of those beside the letters.
  int others_left() {
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region_);
    SKEW_LINE_SET lines;
    find_page_lines(regions, 300, lines);
    // Six rows of 30 letters make 180. A letter that got lost would show up here as one mark
    // fewer.
    return static_cast<int>(region_.groups.size()) - 180;
  }

  BlockRegion region_;
};

TEST_F(PageLinePass, DropsDottedLinesEvenWhenTheyRise) {
  // The dots are 2 by 2 and 5 columns apart, and climb one row after every ten, 19 rows in all.
  for (int i = 0; i < 200; ++i) add({100 + 5 * i, 600 - i / 10, 102 + 5 * i, 602 - i / 10});
  EXPECT_LT(others_left(), 4);
}

TEST_F(PageLinePass, KeepsTheDotsOfLetters) {
  // These marks are as evenly spaced as a dotted line, but each stands 4 rows above a letter.
  for (int i = 0; i < 30; ++i) add({108 + 30 * i, 92, 112 + 30 * i, 96});
  EXPECT_EQ(others_left(), 30);
}

TEST_F(PageLinePass, DropsGroupsThatCrossEachOther) {
  // Neighbours are shifted by 7, so their boxes overlap. The three that cross one another go, and
  // the two stay.
  for (int i = 0; i < 3; ++i) add({100 + 7 * i, 600 + 7 * i, 130 + 7 * i, 630 + 7 * i});
  for (int i = 0; i < 2; ++i) add({500 + 7 * i, 600 + 7 * i, 530 + 7 * i, 630 + 7 * i});
  EXPECT_EQ(others_left(), 2);
}

}  // namespace
}  // namespace tevk
