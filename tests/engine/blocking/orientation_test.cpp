/*
 * Lays out blocks as text and asks which way the page runs. The first test has auto_orient judge a
 * page from its lines alone, upright and turned. The second has confirm_orientation judge upright
 * lines whose letters may disagree with the rows noted for them. In both, true is the answer when
 * the text does not fit an upright page.
 */
#include "engine/blocking/orientation.h"

#include <gtest/gtest.h>

#include "engine/slots/classifier_slot.h"
#include "tests/engine/blocking/block_rows.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// Six lines of twenty blocks, a block's width and more apart; turned, the lines run down the page.
void add_lines(TextPage& text, bool turned) {
  POLY_REGN& region = add_region(text.root, TEXT_REGN, {300, 300, 1000, 1000});
  for (int i = 0; i < 120; ++i) {
    // Along a line the blocks step by 30 and leave 10 free; between lines the step is 100 and
    // leaves 70. Block 25, for one, gets along = 450 and across = 400.
    const int along = 300 + i % 20 * 30, across = 300 + i / 20 * 100;
    const I2BOX box =
        turned ? I2BOX(across, along, across + 30, along + 20) : I2BOX(along, across, along + 20, across + 30);
    CHAR_GROUP* block = group_init_from_outline(&add_outline(region, box));
    block->band_top = block->box.top;
    block->band_bottom = block->box.bottom;
    region.groups.append_at_end(block);
  }
  text.page.text_regions.append_at_end(&region);
}

TEST(OrientationTest, TellsHowTheLinesRunAndKeepsTheGroups) {
  for (const bool turned : {false, true}) {
    TextPage text;
    add_lines(text, turned);
    EXPECT_EQ(auto_orient(text.page), turned);
    std::size_t members = 0;
    for (const TEXT_LINE* line : text.page.text_regions.front()->text_lines) {
      // Members without outlines are not counted, so the 120 are blocks that still hold their ink
      // after the lines were found.
      for (const CHAR_GROUP* member : bk_line_of(*line)->members) members += !member->outlines.empty();
    }
    EXPECT_EQ(members, 120u);
    if (!turned) {
      EXPECT_EQ(text.page.text_regions.front()->text_lines.size(), 6u);
    }
  }
}

TEST(OrientationTest, LettersOffTheirRowsSpeakAgainstIt) {
  for (const int off : {0, 10}) {
    BlockRegion region;
    BK_LINE& line = region.add_line({.count = 0});
    for (int i = 0; i < 20; ++i) {
      CHAR_GROUP* letter = read_as(u'n', block(BlockRow().box(i)));
      // With off = 10 the mean row moves from 70 to 60 while the boxes stay where they are, so
      // letters and rows disagree.
      letter->rows = {.base = 100, .second = 110, .mean = static_cast<int16_t>(70 - off), .top = 50};
      line_add_component(line, letter);
    }
    rebuild_component_infos(line);
    CLASSIFIER_SLOT unloaded;
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region);
    EXPECT_EQ(confirm_orientation(unloaded, regions), off != 0);
  }
}

}  // namespace
}  // namespace tevk
