/*
 * Settles which words are bold. The first votes come from each word's own letters; neighbours,
 * fonts, lines, runs of one font group, the page as a whole and slanted runs then correct them.
 * Every step reads the marks that the steps before it left, so their order is part of the result.
 * Stroke widths are asked last, and only if neither the page nor the slanted runs gave an answer.
 */
#include <algorithm>

#include "engine/fcon/bold/peaks.h"
#include "engine/fcon/bold/word_fonts.h"
#include "engine/fcon/bold/word_runs.h"
#include "engine/fcon/words.h"
#include "engine/params/fcon.h"

namespace tevk {
namespace {

constexpr int kStrokeWidths = 50;

/// By most of its letters.
void vote_by_letters(FCON_WORD& word) {
  constexpr int kManyRegular = 3;
  // Three bold ones of five are enough (6 > 5), two of four are not (4 > 4). Words with one or two
  // are left to the short word test.
  const bool is_mostly_bold = word.alphanumeric > 2 && 2 * word.bold > word.alphanumeric;
  if (word.against_bold < kManyRegular && (is_mostly_bold || short_word_bold_test(word)))
    word.flags.set(WordMark::bold);
}

/// Whether all words have strokes of about one width.
bool have_one_stroke_width(std::span<const FCON_WORD> words) {
  HISTOGRAM counts(1, kStrokeWidths - 1);
  for (const FCON_WORD& word : words) counts.add(word.stroke_width);
  return !two_peak_valley(counts);
}

/// What slanted words of one run say together.
struct SlantedRun {
  explicit SlantedRun(std::span<const FCON_WORD> run) : words(static_cast<int>(run.size())) {
    for (const FCON_WORD& word : run) {
      // Such words count in `words` only, so the other sums must be compared with `with_letters`.
      if (word.alphanumeric == 0) continue;
      ++with_letters;
      bold += is_bold(word);
      short_regular += !is_bold(word) && word.letters == 1;
      // Half of the letters, rounded down, but one at least: a word of five needs 2, a single
      // letter needs 1.
      came_bold += word.came_bold >= std::max(word.letters / 2, 1);
    }
  }

  int words;
  int with_letters = 0;
  int bold = 0;
  int short_regular = 0;
  int came_bold = 0;
};

/// Where recognition's bold words have wider strokes than the others, strokes decide.
void vote_by_hints(std::span<FCON_WORD> words) {
  // Both start outside the widths that are accepted below, 1 to 49, so an unchanged value means
  // that there was no such word.
  int thinnest_bold = kStrokeWidths, widest_regular = 0;
  for (const FCON_WORD& word : words) {
    if (word.stroke_width < 1 || word.stroke_width >= kStrokeWidths) continue;
    if (word.came_bold > 0) {
      thinnest_bold = std::min(thinnest_bold, word.stroke_width);
    } else {
      widest_regular = std::max(widest_regular, word.stroke_width);
    }
  }
  if (thinnest_bold == kStrokeWidths || widest_regular == 0 || thinnest_bold < widest_regular) return;
  if (thinnest_bold == widest_regular) {
    const auto doubtful = std::ranges::count_if(
        words, [&](const FCON_WORD& word) { return word.came_bold == 0 && word.stroke_width == thinnest_bold; });
    // Of 200 words, five doubtful ones are let pass and six are not. Below 34 words the limit is
    // 0, so a tie ends the vote.
    if (doubtful >= static_cast<int>(words.size()) * 3 / 100) return;
  }
  // Words whose width was skipped above vote too: those below 1 as regular, those of 50 and more
  // as bold.
  for (FCON_WORD& word : words) vote({&word, 1}, word.stroke_width >= thinnest_bold);
}

}  // namespace

void CBold::voteWords() {
  std::vector<FCON_WORD>& words = state_.galley.words;
  if (words.empty()) return;
  std::ranges::for_each(words, vote_by_letters);
  promote_between_bold();
  WordsByFont fonts(state_, px_);
  verify_by_fonts(fonts);
  if (fcon_bold_context) {
    demote_isolated(fonts);
    extend_bold_runs(fonts);
  }
  complete_bold_lines();

  const auto runs = runs_of_words(words, [](const FCON_WORD& a, const FCON_WORD& b) { return a.group == b.group; });
  int bold = 0, bold_in_run = 0;
  for (const std::span<FCON_WORD> run : runs) {
    // Counted before the run itself is voted on, so the page is judged by the earlier marks. The
    // last run's count outlives the loop for weight_of_page.
    bold_in_run = count_bold(run);
    bold += bold_in_run;
    const int regular = static_cast<int>(run.size()) - bold_in_run;
    if (font(run[0].group).cap_height > px_.px40 && (bold_in_run > 1 || regular > 1) && have_one_stroke_width(run))
      vote(run, bold_in_run > regular);
  }
  const std::optional<bool> is_page_bold = weight_of_page(bold, bold_in_run);
  if (is_page_bold) vote(words, *is_page_bold);
  // Runs even when the page is decided, as it may overrule the page's vote for slanted words.
  const bool knows_slanted = vote_slanted_runs();
  if (!is_page_bold && !knows_slanted && runs.size() == 1 && 2 * pairs_without_cut_ > pairs_) vote_by_hints(words);
}

std::optional<bool> CBold::weight_of_page(int bold, int bold_in_last_run) const {
  const int words = static_cast<int>(state_.galley.words.size());
  if (bold > words * 7 / 10) return true;
  // A short text tells only as a whole.
  if (pairs_ >= 60 || pairs_without_cut_ <= pairs_ * 95 / 100) return {};
  if (bold_in_last_run + words_in_long_runs_ >= words) return true;
  const bool are_fonts_mixed = pairs_lowered_ > pairs_without_cut_ / 5 && pairs_raised_ > pairs_without_cut_ * 3 / 10;
  if (fcon_bold_context && are_fonts_mixed) return false;
  return {};
}

// Tells whether slanted words settled the matter: a long run came bold, or the last slanted run
// had a tenth of all words in bold before its own vote.
bool CBold::vote_slanted_runs() {
  std::vector<FCON_WORD>& words = state_.galley.words;
  const auto is_slanted = [&](const FCON_WORD& word) { return font(word.group).slant >= kSlanted; };
  const auto runs =
      runs_of_words(words, [&](const FCON_WORD& a, const FCON_WORD& b) { return is_slanted(a) == is_slanted(b); });
  bool is_decided = false;
  int bold_in_run = 0;
  for (const std::span<FCON_WORD> run : runs) {
    if (!is_slanted(run[0])) continue;
    const SlantedRun slanted(run);
    bold_in_run = slanted.bold;
    if (slanted.words > 5 && slanted.came_bold == 0 && slanted.bold > 1 && 2 * slanted.bold <= slanted.with_letters) {
      vote(run, false);
    } else if (slanted.words > 1 && slanted.words < 5 && slanted.bold == slanted.with_letters - 1 &&
               slanted.short_regular == 1) {
      vote(run, true);
    }
    if (fcon_bold_context && slanted.came_bold >= slanted.with_letters - 1 && slanted.with_letters >= 17) {
      vote(run, true);
      is_decided = true;
    }
  }
  return is_decided || 10 * bold_in_run >= static_cast<int>(words.size());
}

}  // namespace tevk
