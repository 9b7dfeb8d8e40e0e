/*
 * Sets short texts in real typefaces and checks what their words add to a font's statistics:
 * heights, strokes, slant, and the width and ink of each class. MeasuredFont numbers the
 * characters, allocates the class statistics and then adds each word of the line, in that order,
 * as the words are matched to classes.
 */
#include <gtest/gtest.h>

#include "engine/model/fonts/font_statistics.h"
#include "tests/engine/model/groups/set_line.h"

namespace tevk {
namespace {

struct MeasuredFont {
  MeasuredFont(const std::string& style, const std::u16string& text) : line(liberation(style), text) {
    classind_alloc(classes, 0);
    for (char16_t code : text) classind_find_or_add_char(classes, code);
    font_alloc_class_stats(font, 1, classes.count());
    // The reference heights are taken from the rows of the first group, so the text mustn't be
    // empty.
    const LineRows& rows = line.group(0).rows;
    references = {rows.base - rows.mean, rows.base - rows.top, rows.second - rows.base};
    for (const WORD_GRAPH_NODE* node : line.graph_nodes) {
      for (const WORD_ARC* word : node->outgoing) add(*word);
    }
  }
  void add(const WORD_ARC& word) { font_add_word_stats(font, word, references, classes, 0, line); }

  SetLine line;
  CLASSIND classes;
  ReferenceHeights references;
  FONT_RECORD font;
};

TEST(FontWordStats, TellHeightsByTheLettersThatHaveThem) {
  // x, m, n and g count for the x-height, and H, d, 5 and 7 for the capital height, besides the
  // count of their own kind. Only the g gives a depth; the comma doesn't.
  MeasuredFont set("Serif-Regular", u"xmn Hdg57,");
  const FONT_RECORD& font = set.font;
  EXPECT_NEAR(font.heights[kXHeight].mean, set.references.x_height, 2);
  EXPECT_EQ(font.heights[kXHeight].count, 4);
  EXPECT_NEAR(font.heights[kCapHeight].mean, set.references.cap_height, 2);
  EXPECT_EQ(font.heights[kCapHeight].count, 4);
  EXPECT_EQ(font.heights[kUpperCaseHeight].count, 1);
  EXPECT_EQ(font.heights[kAscenderHeight].count, 1);
  EXPECT_EQ(font.heights[kDigitHeight].count, 2);
  EXPECT_EQ(font.heights[kDepth].count, 1);
  EXPECT_EQ(font.largest_letter_width, set.line.group(1).box.width());
  EXPECT_EQ(font.largest_letter_gap, 2);

  // No letter here is tall or deep, so the reference height is entered as an estimate, with a
  // negative count.
  const MeasuredFont flat("Serif-Regular", u"xmn");
  EXPECT_EQ(flat.font.heights[kCapHeight].mean, flat.references.cap_height);
  EXPECT_LT(flat.font.heights[kCapHeight].count, 0);
  EXPECT_LT(flat.font.heights[kDepth].count, 0);
}

TEST(FontWordStats, TellBoldAndItalicType) {
  const std::u16string text = u"number position";
  MeasuredFont regular("Sans-Regular", text);
  MeasuredFont bold("Sans-Bold", text);
  MeasuredFont italic("Serif-Italic", text);
  EXPECT_GT(bold.font.stroke_width.mean, 1.3 * regular.font.stroke_width.mean);
  EXPECT_GT(bold.font.filledness.mean, regular.font.filledness.mean);
  font_vote_weight(bold.font);
  font_vote_weight(regular.font);
  EXPECT_GT(bold.font.rel_boldness, regular.font.rel_boldness);

  EXPECT_LT(regular.font.italic_balance, 0);
  EXPECT_EQ(font_bold_correction(regular.font), I2COORD(0, -1));
  EXPECT_GT(italic.font.italic_balance, 0);
  EXPECT_EQ(font_bold_correction(italic.font).x, 1);
}

TEST(FontWordStats, TellWidthAndInkOfEachClass) {
  MeasuredFont set("Sans-Regular", u"nnni");
  const int n = classind_find(set.classes, u"n");
  const FONT_CLASS_STATS& stats = *font_class(set.font, n);
  EXPECT_EQ(stats.area.count, 3);
  EXPECT_EQ(stats.area.spread, 0);
  EXPECT_EQ(stats.outline.mean, 0);

  FONT_TABLE table;
  DLIST<FONT_RECORD> fonts;
  auto* font = new FONT_RECORD;
  font_alloc_class_stats(*font, 1, set.classes.count());
  font->largest_letter_width = set.font.largest_letter_width;
  fonts.append_at_end(font);
  fonttab_build(table, fonts, set.classes);
  // The first result is now wider than its letter and must be left out, so two of the three n are
  // measured and the mean stays the width of an untouched one.
  set.line.result(0).box.right += 5;  // a touching speck
  font_add_class_widths(*font, set.line.word(0), set.classes, set.line);
  fonttab_finish_class_stats(table);
  EXPECT_EQ(font_class(*font, n)->width.mean, set.line.group(1).box.width());
  EXPECT_EQ(font_class(*font, n)->width.count, 2);
}

}  // namespace
}  // namespace tevk
