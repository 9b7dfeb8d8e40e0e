// What the letters of a word tell about its font.
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <string_view>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/words/word_letters.h"
#include "host/base/log.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

// When set, a letter higher than twice the reference x-height counts as tall even within the usual
// limit for capitals.
INT_THRESHOLD twice_x_is_tall{0};
DOUBLE_THRESHOLD width_reach{1.5};  // pixels from the median width
INT_THRESHOLD dumps_words{0};       // what each letter adds to its font

/// A letter with the choice that the word takes.
struct Letter {
  CHAR_GROUP& group;
  const CHAR_RESULT& result;
  const CHOICE& choice;
  // A choice of several codes is judged by its first one.
  char16_t code() const { return choice.codes[0]; }
};

/// Adds to the dump of words in the debug folder.
template <class... Values>
void dump_word(const char* format, Values... values) {
  std::array<char, 256> text;
  // Text that doesn't fit the buffer is cut off. The file is opened for appending on each call,
  // and without a path nothing is written.
  std::snprintf(text.data(), text.size(), format, values...);
  if (const auto path = debug_file("dump_word.txt")) std::ofstream(*path, std::ios::app) << text.data();
}

// Letters without a best choice are skipped, so visitors can rely on having a choice.
template <class Visit>
void for_read_letters(const WORD_ARC& word, const POLY_REGN& region, Visit visit) {
  for_letters(word, region, [&](const WordLetter& letter) {
    if (const CHOICE* choice = result_best_choice(letter.result)) visit(Letter{letter.group, letter.result, *choice});
  });
}

// A result with both flags counts as serif. Letters with neither leave serif_balance alone, so
// they don't weaken a vote.
void add_style(FONT_RECORD& font, const Letter& letter) {
  font.pitch_balance += letter.group.flags.has(GroupFlag::pitch_cell) ? 1 : -1;
  if (letter.result.flags.has(ResultFlag::serif)) {
    ++font.serif_count;
    ++font.serif_balance;
  } else if (letter.result.flags.has(ResultFlag::sans)) {
    ++font.sans_count;
    --font.serif_balance;
  } else {
    ++font.other_count;
  }
}

/// The height that a capital, digit or ascender also counts for; those that differ between fonts count for none.
void add_height_by_code(FONT_RECORD& font, char16_t code, double height, bool estimate) {
  // Letters that aren't tall come here too, with the reference capital height as an estimate. An
  // 'x' thus adds an estimate to the ascender heights.
  if (ChrUIsDigit(code) && !is_one_of(code, u"01")) {
    stat_block_add(font.heights[kDigitHeight], height, estimate);
  } else if (ChrUIsUpper(code) && !is_one_of(code, u"IO")) {
    stat_block_add(font.heights[kUpperCaseHeight], height, estimate);
  } else if (ChrUIsLower(code) && code != u'l') {
    stat_block_add(font.heights[kAscenderHeight], height, estimate);
  }
}

/// Heights over the base row and depth below it, as far as the letter tells them; 0 for the others.
struct LetterHeights {
  int top = 0;
  int x = 0;
  int depth = 0;
};
LetterHeights heights_of(const Letter& letter) {
  const InferredRows inferred = choice_infer_rows(letter.choice, letter.result, letter.group.rows.base);
  if (!inferred.known) return {};
  const LineRows& rows = inferred.rows;
  // Rows count downwards, hence base less top for a height but second less base for the depth.
  return {rows.base - rows.top, rows.base - rows.mean, rows.second - rows.base};
}

/// A letter like 'o' that may be either case is told by the font's heights so far.
bool is_nearer_capitals(const FONT_RECORD& font, int height) {
  // A height midway between the two means counts as x-height: with means of 20 and 30, 26 is
  // nearer the capitals and 25 is not.
  const StatBlock& x = font.heights[kXHeight];
  const StatBlock& capitals = font.heights[kCapHeight];
  return height - x.mean > capitals.mean - height;
}

// Each height that the letter doesn't tell is filled with the reference as an estimate, so the
// font has values to work with before it has samples.
void add_heights(FONT_RECORD& font, const Letter& letter, const ReferenceHeights& references) {
  const int x = references.x_height;
  const int capital = references.cap_height;
  LetterHeights heights = heights_of(letter);
  // The top must be nearer the capital height than the x-height. With references of 20 and 30, 26
  // is tall and 25 is not.
  bool tall = heights.top != 0 && capital - heights.top < heights.top - x;
  // Equal heights mean that the letter fills the same rows in either case. The references decide
  // until the font has entries for both heights; after that its own means can overrule them, so
  // that a capital 'O' isn't sampled as an x-height.
  if (heights.x != 0 && heights.x == heights.top && font.heights[kXHeight].count != 0 &&
      font.heights[kCapHeight].count != 0) {
    if (is_nearer_capitals(font, heights.top)) {
      heights.x = 0;
    } else {
      tall = false;
    }
  }

  if (!tall) {
    stat_block_add(font.heights[kCapHeight], capital, true);
    // With references of 20 and 30 the limit is 35: a top of 35 is still a capital height, 36 goes
    // to the tall heights and adds nothing by code.
    add_height_by_code(font, letter.code(), capital, true);
  } else if (heights.top > capital + (capital - x) / 2 || (twice_x_is_tall && heights.top > 2 * x)) {
    stat_block_add(font.heights[kTallHeight], heights.top);
  } else {
    stat_block_add(font.heights[kCapHeight], heights.top);
    add_height_by_code(font, letter.code(), heights.top, false);
  }

  // A sample must be nearer x than the capitals and above half of x: with 20 and 30, heights from
  // 11 to 24 pass.
  const bool has_x = heights.x != 0 && capital - heights.x > heights.x - x && heights.x > x / 2;
  stat_block_add(font.heights[kXHeight], has_x ? heights.x : x, !has_x);
  const bool has_depth = heights.depth != 0 && heights.depth < x;
  stat_block_add(font.heights[kDepth], has_depth ? heights.depth : references.depth, !has_depth);
}

// Ink is the area plus a share of the outline. An area of 200 with a perimeter of 80 and a share
// of 0.5 gives 240, and a stroke width of 240 / 80 = 3.
void add_ink(FONT_RECORD& font, const Letter& letter, int class_id, float outline_share, bool in_italic_word) {
  const I2BOX& box = letter.group.box;
  const int area = group_area(letter.group);
  const int perimeter = group_perimeter(letter.group);
  const float outline = outline_share * perimeter;
  const float ink = std::abs(area) + outline;
  // Null for a class outside the font's slots; the letter still counts for the font's own
  // averages.
  FONT_CLASS_STATS* stats = font_class_to_measure(font, class_id);
  if (stats) {
    stat_block_add(stats->area, ink);
    stat_block_add(stats->outline, outline);
  }
  if (dumps_words) {
    const std::string character = utf8_from_utf16({&letter.choice.codes[0], 1});
    dump_word("\t%s\tser: %d\tsans: %d\ta: %d\tp: %d\td: %f\tpd: %f\tboldness: %f\tdrifts: %f\n", character.c_str(),
              letter.result.flags.has(ResultFlag::serif), letter.result.flags.has(ResultFlag::sans), area, perimeter,
              outline_share, outline, stats ? stats->area.mean : 0, stats ? stats->outline.mean : 0);
  }

  // A leaning letter fills less of its box.
  const I2COORD slant = group_slant(letter.group);
  int lean = 0;
  // Both parts must differ from 0, which also guards the division. The slant is sampled in italic
  // words only, but the lean is taken off the box for any leaning letter: height 40 and slant.y -5
  // give 8, so a box 30 wide counts as 22.
  if (slant.x != 0 && slant.y != 0) {
    if (in_italic_word) stat_block_add(font.slant, -slant.y);
    lean = -(box.height() / slant.y);
  }

  // Punctuation has counted for its class and the slant by now, but stays out of stroke width,
  // filledness and the area histogram.
  if (!ChrUIsAlNum(letter.code())) return;
  if (perimeter > 0) stat_block_add(font.stroke_width, ink / perimeter);
  if (!is_one_of(letter.code(), u"1liI")) {
    // At least 1, since the lean can be as large as the width of a narrow box.
    stat_block_add(font.filledness, ink / std::max(box.height() * (box.width() - lean), 1));
  }
  if (stats) {
    // The range is set with the first letter and is the one merge_areas uses, so histograms of
    // merged fonts match. They take the area without the outline share.
    if (stats->areas.total_count() == 0) stats->areas.set_min_max(0, FONT_CLASS_STATS::kLargestArea);
    stats->areas.add(area);
  }
}

}  // namespace

void font_add_word_stats(FONT_RECORD& font, const WORD_ARC& word, const ReferenceHeights& references, CLASSIND& classes,
                         float outline_share, const POLY_REGN& region) {
  const int italic_vote = word_italic_vote(word, region, false);
  font.italic_balance += italic_vote;
  if (dumps_words) dump_word("Word: %d,%d\t%d\n", word.box.left, word.box.top, font.font_index);
  // Starts anew with each word, so gaps between words never count as letter gaps.
  const CHAR_GROUP* previous = nullptr;
  for_read_letters(word, region, [&](const Letter& letter) {
    const I2BOX& box = letter.group.box;
    add_style(font, letter);
    add_heights(font, letter, references);
    add_ink(font, letter, classind_find_or_add_choice(classes, letter.choice), outline_share, italic_vote > 0);
    font.largest_letter_width = std::max(font.largest_letter_width, box.width());
    if (previous) font.largest_letter_gap = std::max(font.largest_letter_gap, box.left - previous->box.right);
    previous = &letter.group;
  });
}

// Needs the classes allocated and largest_letter_width gathered by font_add_word_stats beforehand,
// because the first width of a class fixes the range of its histogram from it.
void font_add_class_widths(FONT_RECORD& font, const WORD_ARC& word, CLASSIND& classes, const POLY_REGN& region) {
  for_read_letters(word, region, [&](const Letter& letter) {
    FONT_CLASS_STATS* stats = font_class_to_measure(font, classind_find_or_add_choice(classes, letter.choice));
    if (!stats) return;
    if (stats->widths.total_count() == 0) stats->widths.set_min_max(0, font.largest_letter_width + 1);
    stats->widths.add(letter.result.box.width());
  });
}

// Run it once the widths are in: the lookups in the table read width, not the histogram, and take
// a count of 0 as not measured.
void fonttab_finish_class_stats(FONT_TABLE& table) {
  for (const auto& font : table.fonts) {
    if (!font) continue;
    for (const auto& stats : font->classes) {
      if (!stats || stats->widths.total_count() == 0) continue;
      const double median = stats->widths.median();
      // Widths far from the median have no share in the result. With a median of 11 the range is
      // 9.5 to 12.5, so a stray 20 changes neither mean, spread nor count.
      const double from = median - width_reach, to = median + width_reach;
      stats->width = {.mean = static_cast<float>(stats->widths.range_mean(from, to)),
                      .count = stats->widths.range_count(from, to),
                      .spread = static_cast<float>(stats->widths.range_sd(from, to))};
    }
  }
}

void log_font_stage() {
  constexpr int kTracePoint = 2276;
  global_log.trace_point(kTracePoint);
}

}  // namespace tevk
