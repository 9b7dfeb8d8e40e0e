/*
 * Measures letter gaps, word gaps and digit distances from words that have a font, and gathers
 * them in the font records. It goes over the words twice: the first pass fills histograms that are
 * summarised into means and ranges, and the second collects the gaps again and judges digits,
 * signs and lines against those figures. Within a pass letter gaps come before word gaps. The
 * histograms, votes and line notes are shared state, so the order of steps in `run` matters.
 */
#include "engine/recog/fonts/font_gap_stats.h"

#include <utility>
#include <vector>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/fonts/digit_votes.h"
#include "engine/recog/fonts/font_word.h"
#include "engine/recog/fonts/line_gaps.h"
#include "engine/recog/spacing/pair_gaps.h"
#include "host/base/numbers.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD fontmgr_gap_ref_factor{0.75};

constexpr int kSameFontWeight = 10;  // of a gap between words of one font

/// The second pass knows what the first one measured.
enum class Pass { measure, compare };

// Holds a reference to the font, so the page's font records must stay in place while the words are
// in use.
struct GapWord {
  FONT_WORD letters;
  FONT_RECORD& font;

  const TEXT_LINE* line() const { return letters.node.text_line; }
};

bool is_digit(const FontLetter& letter) { return ChrUIsDigit(letter.code()); }

/// The gap between two letters as it would be between two with straight sides.
float even_gap(const FONT_RECORD& font, const FontLetter& left, const FontLetter& right) {
  // The boxes of slanted letters overlap even where the letters stand apart, so italic fonts
  // measure between centres with a correction for boldness.
  const int gap = font.italic_balance > 0 ? group_centre_gap(left.group, right.group, font_bold_correction(font))
                                          : right.group.box.left - left.group.box.right;
  // At a pitch balance of 1 or more the plain gap is kept, without the adjustment for letter
  // shapes below.
  if (font.pitch_balance >= 1) return static_cast<float>(gap);
  return pair_gap_score_letters(left.choice, right.choice,
                                {.gap = static_cast<float>(gap), .x_height = font.heights[kXHeight].mean});
}

void set_gap_reference(FONT_RECORD& font) {
  const CHOICE e = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, u'e');
  // The x height stands in when the font has no width for an e. An e 16 pixels wide gives a
  // reference of 12.
  const float width = fonttab_class_width(page_fonts(), e, font.font_index).width;
  font.reference_size = dblmuldbl(fontmgr_gap_ref_factor, width != 0 ? width : font.heights[kXHeight].mean);
}

/// Calls `visit` for each pair of neighbours that isn't made of signs or leader dots.
template <class Visit>
void for_letter_pairs(const FONT_WORD& word, Visit visit) {
  const FontLetter* previous = nullptr;
  for (const FontLetter& letter : word.letters) {
    // The previous letter moves on even when the pair is skipped, so letters on either side of a
    // skipped one are never paired. In "ab.." the pairs visited are "ab" and "b.", but not the two
    // points.
    const FontLetter* left = std::exchange(previous, &letter);
    if (left && !left->group.flags.has(GroupFlag::sure_row_repeat) &&
        !letter.group.flags.has(GroupFlag::sure_row_repeat) &&
        !(ChrUIsPunct(left->code()) && ChrUIsPunct(letter.code()))) {
      visit(*left, letter);
    }
  }
}

/// Figures are set to places of one width, and a '1' doesn't fill its own.
bool tells_letter_gap(const FontLetter& left, const FontLetter& right) {
  return !(is_digit(left) && is_digit(right)) && left.code() != u'1' && right.code() != u'1';
}

// Letter gaps are collected in both passes. Pairs of digits give distances in the first and votes
// in the second, as a vote needs the mean distance. A 1 beside a letter tells neither and is
// dropped.
void collect_letter_gaps(const GapWord& word, Pass pass) {
  FONT_RECORD& font = word.font;
  const POLY_REGN& region = word.letters.region;
  for_letter_pairs(word.letters, [&](const FontLetter& left, const FontLetter& right) {
    if (tells_letter_gap(left, right)) {
      font.letter_gaps.add(round_half_away(even_gap(font, left, right)));
    } else if (!is_digit(left) || !is_digit(right)) {
      return;
    } else if (pass == Pass::measure) {
      font.digit_distances.add(trunc_plus_half(digit_distance(left, right, region).strokes));
    } else {
      vote_digit_gap(font, left, right, even_gap(font, left, right), region);
    }
  });
}

// Adds the gaps inside words to the same samples that `collect_word_gap` fills with the gaps
// between words.
void collect_split_samples(const GapWord& word) {
  for_letter_pairs(word.letters, [&word](const FontLetter& left, const FontLetter& right) {
    if (tells_letter_gap(left, right)) font_add_split_sample(word.font, even_gap(word.font, left, right));
  });
}

/// A few signs without a letter or digit.
bool is_short_symbol_run(const FONT_WORD& word) { return word.node.group_count < 4 && !word.has_text(); }

bool may_tell_gap(const FONT_WORD& left, const FONT_WORD& right) {
  // The test for empty words must come first, because the last line and the caller take the back
  // and front letters.
  if (left.letters.empty() || right.letters.empty() || left.arc()->flags.has(ArcFlag::fixed) ||
      right.arc()->flags.has(ArcFlag::fixed)) {
    return false;
  }
  const CHAR_GROUP* space = left.node.end_group;
  return !(space && space->flags.has(GroupFlag::line_end_in_row)) && !is_short_symbol_run(left) &&
         !is_short_symbol_run(right) &&
         !(ChrUIsPunct(left.letters.back().code()) && ChrUIsPunct(right.letters.front().code()));
}

/// In justified text gaps beyond the usual ones count too.
bool is_wide_in_justified_text(float gap, const FONT_RECORD& font, const GapWord& word) {
  if (!fontmgr_word_gap_mode || word.letters.region.alignment != Alignment::both) return false;
  // Figures noted for the line are preferred to those of the font, so a loosely set line is judged
  // by its own spacing. With a mean of 3 and a spread of 1, a gap counts from above 5.
  const FONT_LINE_GAP* own = word.line() ? font_gap_of_line(*word.line(), font.font_index) : nullptr;
  const SampleSummary& letter_gap = own ? own->letter_gap : font.letter_gap;
  return gap > letter_gap.mean + 2 * letter_gap.spread;
}

/// The gap before a word, for a font that is the word's own or that of the word before.
void collect_word_gap(FONT_RECORD& font, const GapWord& previous, const GapWord& word, Pass pass) {
  if (!may_tell_gap(previous.letters, word.letters)) return;
  const FontLetter& left = previous.letters.letters.back();
  const FontLetter& right = word.letters.letters.front();
  // Words whose boxes touch or overlap, or that step back to the left, show no gap to measure.
  if (word.letters.node.box.left - previous.letters.node.box.right < 1) return;
  const float gap = even_gap(font, left, right);
  // Sampled before the range is checked, so the samples also hold gaps that are unusual for the
  // font.
  if (pass == Pass::compare && fontmgr_word_gap_mode > 1) font_add_split_sample(font, gap);

  const bool is_usual = font.word_gap_low <= gap && gap <= font.word_gap_high;
  if (!is_usual && !(pass == Pass::compare && is_wide_in_justified_text(gap, font, word))) return;
  const bool is_one_font = &previous.font == &word.font;
  // A gap between two fonts is less sure to be typical of either, so it weighs 1 against 10.
  font.word_gaps.add(round_half_away(gap), is_one_font ? kSameFontWeight : 1);
  // Wide gaps from justified text count as word gaps but go no further: they would distort the
  // figures for one font and the digit votes.
  if (!is_usual) return;
  if (is_one_font) font.same_font_word_gaps.add(round_half_away(gap));
  if (pass == Pass::compare && is_digit(left) && is_digit(right)) {
    vote_digit_gap(font, left, right, gap, word.letters.region);
  }
}

// Holds the usable words of all regions and runs the passes over them. Construct it, then call
// `run` once. Words of one line must be adjacent in the list, as line ends are found by comparing
// neighbours.
class FontGapStats {
 public:
  explicit FontGapStats(const ISLIST<POLY_REGN>& regions) {
    for (POLY_REGN* region : regions) {
      // Notes from an earlier run would otherwise be taken for this run's when gaps are judged by
      // their line.
      for (TEXT_LINE* line : region->text_lines) line->font_gaps.clear();
      for (WORD_GRAPH_NODE* node : region->graph_nodes) {
        FONT_RECORD* font = fonttab_get(page_fonts(), static_cast<int>(node->font));
        if (font && node->first_group && !node->outgoing.empty()) words_.push_back({FONT_WORD(*node, *region), *font});
      }
    }
  }

  // Ranges and references are set first, since the histograms depend on them. Then each
  // measurement is summarised before the step that relies on it.
  void run() {
    for_fonts([](FONT_RECORD& font) {
      font_set_hist_ranges(font);
      set_gap_reference(font);
      font.line_spread_count = 0;
      font.line_spread_sum = 0;
    });

    for (const GapWord& word : words_) collect_letter_gaps(word, Pass::measure);
    for_fonts([](FONT_RECORD& font) {
      font_summarise_hist0(font);
      // The second pass collects these again, and would count them twice if they stayed. The digit
      // distances may stay, as that pass adds none.
      font.letter_gaps.clear();
    });
    walk_pairs(Pass::measure);
    for_fonts([](FONT_RECORD& font) {
      font_summarise_hist1(font);
      // Emptied for the same reason, before the second walk refills it.
      font.word_gaps.clear();
    });

    // Must precede the second walk, which judges wide gaps in justified text by the letter gaps of
    // their line.
    compare_letter_gaps();
    for_fonts(font_summarise_hist45);
    walk_pairs(Pass::compare);
  }

 private:
  template <class Visit>
  static void for_fonts(Visit visit) {
    for (const auto& font : page_fonts().fonts) {
      if (font) visit(*font);
    }
  }

  /// Calls `visit` for each word, and `end_line` behind the last one of each line.
  template <class Visit, class EndLine>
  void for_lines(Visit visit, EndLine end_line) {
    for (std::size_t i = 0; i < words_.size(); ++i) {
      visit(words_[i]);
      TEXT_LINE* line = words_[i].letters.node.text_line;
      // The test for the last word comes first and keeps the index in range. Words without a line
      // never trigger `end_line`.
      if (line && (i + 1 == words_.size() || words_[i + 1].line() != line)) end_line(*line);
    }
  }

  void compare_letter_gaps() {
    for_lines(
        [](const GapWord& word) {
          collect_letter_gaps(word, Pass::compare);
          vote_digit_punct_spacing(word.font, word.letters);
        },
        note_line_letter_gap_shift);
  }

  void walk_pairs(Pass pass) {
    const GapWord* previous = nullptr;
    for_lines(
        [&](const GapWord& word) {
          // The current word is stored before the early return, so the first word of a line still
          // serves as the left neighbour of the second.
          const GapWord* before = std::exchange(previous, &word);
          if (pass == Pass::measure) {
            // Votes in the first pass alone, so a word counts once for its font's layout.
            word.font.layout_vote += word.letters.region.alignment == Alignment::both ? 1 : -1;
          } else if (fontmgr_word_gap_mode > 1) {
            collect_split_samples(word);
          }
          if (!before || before->line() != word.line()) return;
          // Where the font changes, the gap is offered to both fonts, each judging it by its own
          // range. With one font it is collected once.
          if (&before->font != &word.font) collect_word_gap(before->font, *before, word, pass);
          collect_word_gap(word.font, *before, word, pass);
        },
        pass == Pass::measure ? accumulate_line_word_gap_spread : note_line_word_gap_shift);
  }

  std::vector<GapWord> words_;  // those that have a font, in reading order
};

}  // namespace

void collect_font_spacing_stats(const ISLIST<POLY_REGN>& regions) { FontGapStats(regions).run(); }

}  // namespace tevk
