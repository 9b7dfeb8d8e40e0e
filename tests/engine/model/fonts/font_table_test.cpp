/*
 * Checks how a font table is built and asked: by id, by nearest height, for a font to borrow
 * statistics from, and for the width of a class in a word. The fixture turns short sketches into
 * records and builds the table from them. Further tests let the words of a region vote for its
 * main font and merge records into one another.
 */
#include <gtest/gtest.h>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

struct FontSketch {
  float x_height = 20;
  // Below zero the letters vary in width; above zero the font counts as fixed pitch.
  int pitch_balance = -1;
  int samples = 0;  // of letter and word gaps
};

/// Fonts 1, 2, ... as told, with the classes "a" and "b".
class FontTableTest : public ::testing::Test {
 protected:
  void build(std::initializer_list<FontSketch> sketches) {
    CLASSIND classes;
    classind_alloc(classes, 0);
    classind_find_or_add_char(classes, u'a');
    classind_find_or_add_char(classes, u'b');
    DLIST<FONT_RECORD> records;
    for (const FontSketch& sketch : sketches) {
      auto* font = new FONT_RECORD;
      // The index is the size before the append plus one, so fonts fill the slots from 1 on and 0
      // stands for no font.
      font_alloc_class_stats(*font, static_cast<int>(records.size()) + 1, classes.count());
      font->heights[kXHeight].mean = sketch.x_height;
      font->pitch_balance = sketch.pitch_balance;
      font->letter_gap.count = font->word_gap.count = sketch.samples;
      records.append_at_end(font);
    }
    fonttab_build(table, records, classes);
    EXPECT_TRUE(records.empty());
  }
  void set_width(int font, int class_id, float width) {
    stat_block_add(font_class_to_measure(*fonttab_get(table, font), class_id)->width, width);
  }

  FONT_TABLE table;
};

TEST_F(FontTableTest, AnswersWithNothingForNoFont) {
  // A table that was never built drops the font. After build({}) slot 0 exists, so the second font
  // gets id 1 and the count is 2.
  fonttab_append(table, std::make_unique<FONT_RECORD>());
  EXPECT_EQ(table.count(), 0);
  build({});
  fonttab_append(table, std::make_unique<FONT_RECORD>());
  EXPECT_EQ(table.count(), 2);
  for (int id : {-1, 0, 2}) {
    EXPECT_EQ(fonttab_get(table, id), nullptr);
    EXPECT_FALSE(fonttab_is_italic(table, id) || fonttab_is_fixed_pitch(table, id));
    EXPECT_EQ(fonttab_style_value(table, id), 0);
    EXPECT_EQ(fonttab_class_width(table, choice_init_single(CHOICE_SOURCE::CSEL, 0, u'a'), id).width, 0);
  }
}

TEST_F(FontTableTest, TellsSerifsOnlyByAClearVote) {
  build({{}});
  // A balance of 8 to either side is still no answer; from 9 on the balance itself is the value.
  for (auto [balance, value] : {std::pair(8, 0), {9, 9}, {-8, 0}, {-9, -9}}) {
    table.fonts[1]->serif_balance = balance;
    EXPECT_EQ(fonttab_style_value(table, 1), value);
  }
}

TEST_F(FontTableTest, FindsTheFontToBorrowFrom) {
  // Font 4 has the right height and the most samples but is of fixed pitch, so it is passed over.
  // Once font 1 is italic, no other font matches and it is left with itself.
  build({{.x_height = 20, .samples = 3},
         {.x_height = 22, .samples = 10},
         {.x_height = 18, .samples = 11},
         {.x_height = 20, .pitch_balance = 5, .samples = 99}});
  EXPECT_EQ(fonttab_related_font(table, 1), 3);  // as near as font 2, with more samples
  EXPECT_EQ(fonttab_related_font(table, 2), 2);
  table.fonts[1]->italic_balance = 1;
  EXPECT_EQ(fonttab_related_font(table, 1), 1);
}

TEST_F(FontTableTest, GivesWordsWithoutAFontOneOfTheirSlantAndHeight) {
  build({{.x_height = 20}, {.x_height = 24}, {.x_height = 22, .pitch_balance = 1}, {.x_height = 40}});
  for (int font = 1; font <= 4; ++font) set_width(font, 0, 10.0f * font);

  CHAR_GROUP& group = *group_init();
  // The x-height is 100 - 78 = 22. Font 3 fits exactly but is of fixed pitch, so a word gets it
  // only when its group is a pitch cell; otherwise fonts 1 and 2 are both 2 away.
  group.rows = {.base = 100, .mean = 78};
  EXPECT_EQ(fonttab_nearest_xheight(table, group), 3);
  WORD_GRAPH_NODE node;
  node.first_group = &group;
  WORD_ARC word;
  word.start = &node;
  const CHOICE a = choice_init_single(CHOICE_SOURCE::CSEL, 0, u'a');
  EXPECT_EQ(fonttab_word_class_width(table, a, word).width, 10);  // the first of two equally near
  set_width(4, 1, 44);
  EXPECT_EQ(fonttab_class_width_by_id(table, 1, word).width, 44);  // the only one that has measured it
  std::vector<int> fonts;
  fonttab_for_class_pairs(table, [&fonts](const ClassPair& pair) {
    fonts.push_back(pair.font);
    EXPECT_EQ(pair.first.codes[0], u'a');
    EXPECT_EQ(pair.second_width.width, 44);
  });
  EXPECT_EQ(fonts, std::vector{4});
  group.flags.set(GroupFlag::pitch_cell);
  EXPECT_EQ(fonttab_word_class_width(table, a, word).width, 30);
  word.font = 2;
  EXPECT_EQ(fonttab_word_class_width(table, a, word).width, 20);
  EXPECT_EQ(fonttab_word_class_width(table, choice_init_single(CHOICE_SOURCE::CSEL, 0, u'x'), word).width, 0);
}

TEST_F(FontTableTest, GivesRegionsTheFontOfMostWords) {
  build({{}, {}, {}});
  POLY_REGN region;
  std::array<WORD_GRAPH_NODE, 5> nodes;
  std::array<WORD_ARC, 5> words;
  WORD_CHOICE reading;
  constexpr std::array<uint32_t, 5> kFonts = {3, 2, 3, 1, 1};
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    nodes[i].font = kFonts[i];
    words[i].start = &nodes[i];
    // The last word has no reading and isn't counted; with it, fonts 1 and 3 would have two votes
    // each. Counted words take the font of their start node, so words[4] stays at 0.
    region.word_positions.push_back({&words[i], i == 4 ? nullptr : &reading});
  }
  POLY_REGN empty;
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  regions.append_at_end(&empty);
  assign_region_main_fonts(table, regions);
  EXPECT_EQ(region.main_font, 3);
  EXPECT_EQ(empty.main_font, 0);
  EXPECT_EQ(words[1].font, 2);
  EXPECT_EQ(words[4].font, 0);
}

TEST(FontRecord, MergedFontsLeadToTheirRoot) {
  FONT_RECORD a, b, c;
  font_alloc_class_stats(a, 1, 3);
  font_alloc_class_stats(b, 2, 3);
  font_alloc_class_stats(c, 3, 3);
  for (FONT_RECORD* font : {&a, &b, &c}) {
    font->serif_count = 2;
    font->largest_letter_width = 10 * font->font_index;
    FONT_CLASS_STATS& stats = *font_class_to_measure(*font, 1);
    stat_block_add(stats.area, 100 * font->font_index);
    stats.areas.set_min_max(0, FONT_CLASS_STATS::kLargestArea);
    stats.areas.add(100 * font->font_index);
  }
  // b goes into a and a into c, after which b must lead to c directly. Counts add up to 2 + 2 + 2
  // = 6, the largest width is kept, and the area is averaged: (100 + 200 + 300) / 3 = 200.
  font_merge_stats(a, b);
  font_merge_stats(c, a);
  EXPECT_EQ(font_root(b), 3);
  EXPECT_EQ(b.parent, &c);
  EXPECT_EQ(c.serif_count, 6);
  EXPECT_EQ(c.largest_letter_width, 30);
  EXPECT_EQ(font_class(c, 1)->area.mean, 200);
  EXPECT_EQ(font_class(c, 1)->areas.total_count(), 3);
  // Class 0 was never measured and so has no entry; class 3 is past the last of the three.
  EXPECT_EQ(font_class(c, 0), nullptr);
  EXPECT_EQ(font_class_to_measure(c, 3), nullptr);

  FONT_RECORD copy;
  font_copy(copy, c);
  EXPECT_EQ(copy.serif_count, 6);
  EXPECT_EQ(font_class(copy, 1), nullptr);
}

}  // namespace
}  // namespace tevk
