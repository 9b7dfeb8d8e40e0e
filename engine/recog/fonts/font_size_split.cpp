/*
 * Corrects the fonts of words that already have one, by looking at inner words of a region
 * together with both neighbours. Equal fonts on the two sides may replace the word's font number;
 * unequal ones may instead change the cap height statistics in the word's own font record, which
 * every word of that font shares. Words are visited in order, so a font that one word takes is
 * what the next one finds before it.
 */
#include "engine/recog/fonts/font_size_split.h"

#include <cmath>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/fonts/font_comparison.h"
#include "engine/recog/fonts/font_tests.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kSameHeight = 1.15;

FONT_RECORD* font_of(const WORD_GRAPH_NODE& word) { return fonttab_get(page_fonts(), static_cast<int>(word.font)); }

/// A word, and what its letters say of its font.
struct MeasuredWord {
  FONT_WORD letters;
  // Fitted from `letters`, so it has to be declared after that member.
  WordMetrics metrics = fit_word_metrics(letters);

  WORD_GRAPH_NODE& node() const { return letters.node; }
  bool fits_height_of(const FONT_RECORD& font) const { return !font_height_conflict(letters, font, metrics); }
  bool fits(const FONT_RECORD& font) const {
    return !font_style_vote_conflict(letters, font) && !font_pitch_conflict(letters, font) && fits_height_of(font);
  }
};

/// Both neighbours have this font. The word has it too, unless it clearly looks like its own.
void adopt_font(const MeasuredWord& word, FONT_RECORD& around) {
  const FONT_RECORD* own = font_of(word.node());
  if (!own || own == &around || !word.fits(around) || word_style_matches_font(word.letters, *own)) return;
  if (font_class_distance(*own, around, false) >= 1) word.node().font = static_cast<uint32_t>(font_root(around));
}

/// The line tells how high capitals are; the neighbour's font may know that better than the word's letters do.
void adopt_size(const MeasuredWord& word, const FONT_RECORD* before, const FONT_RECORD* after) {
  FONT_RECORD* own = font_of(word.node());
  const LineRows& rows = word.node().first_group->rows;
  const int line_height = rows.base - rows.top;
  const int height = word.metrics.heights.cap_height;
  if (!own || own == before || approximately_equal_int(line_height, height, kSameHeight)) return;

  const FONT_RECORD* neighbour = nullptr;
  // The word before is asked first; the one after counts only when the first has no font or its
  // height doesn't fit.
  for (const FONT_RECORD* font : {before, after}) {
    if (!neighbour && font && word.fits_height_of(*font)) neighbour = font;
  }
  if (!neighbour) return;
  const StatBlock& size = neighbour->heights[kCapHeight];
  // The neighbour needs more than a quarter of the own font's samples: against 10, the integer 10
  // / 4 is 2, so 3 are enough.
  const bool is_known = std::abs(size.count) > std::abs(own->heights[kCapHeight].count) / 4;
  // With a line height of 30, a word height of 24 is 6 off and a neighbour's mean of 29 only 1, so
  // the neighbour's is taken.
  if (is_known && std::abs(height - line_height) > std::abs(size.mean - static_cast<float>(line_height))) {
    own->heights[kCapHeight] = size;
  }
}

}  // namespace

void assign_fonts_size_split(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    const WORD_POS_ARRAY& words = region->word_positions;
    // The bound is i + 1 < size because size - 1 would wrap on an empty array. Regions of fewer
    // than three words are left alone.
    for (std::size_t i = 1; i + 1 < words.size(); ++i) {
      const WORD_GRAPH_NODE& before = *words[i - 1].word->start;
      const WORD_GRAPH_NODE& after = *words[i + 1].word->start;
      WORD_GRAPH_NODE& node = *words[i].word->start;
      FONT_RECORD* font_before = font_of(before);
      if (!font_before && !font_of(node)) continue;
      const MeasuredWord word{FONT_WORD(node, *region)};
      if (before.font == after.font) {
        if (font_before) adopt_font(word, *font_before);
      } else {
        adopt_size(word, font_before, font_of(after));
      }
    }
  }
}

}  // namespace tevk
