// Bold text comes in runs: what stands in one is bold, a word all alone is not.
#include <algorithm>
#include <cstdlib>

#include "engine/fcon/bold/word_fonts.h"
#include "engine/fcon/bold/word_neighbours.h"
#include "engine/fcon/bold/word_runs.h"
#include "engine/fcon/words.h"

namespace tevk {
namespace {

/// Means of some words.
struct WordMeans {
  void add(const FCON_WORD& word) {
    ++words;
    ink += word.ink_percent;
    strokes += word.stroke_width;
    bold += is_bold(word);
  }
  // Rounded down; 0 when no words were added.
  int ink_percent() const { return words > 0 ? ink / words : 0; }
  int stroke_width() const { return words > 0 ? strokes / words : 0; }

  int words = 0;
  int ink = 0;
  int strokes = 0;
  int bold = 0;
};

/// What stands on one side of a bold word, up to ten words of its font.
struct Side {
  int words = 0;
  bool ends_font = false;
  bool has_thinner = false;  // words: others aren't bold
  bool is_bold = false;      // four words are
};

// Walks from a word in steps of -1 or 1. The word that ends the walk isn't counted: if the next
// four are all bold, `words` is 3.
Side look_aside(std::span<const FCON_WORD> words, int from, int step) {
  Side side;
  for (int bold = 0; side.words < 10; ++side.words) {
    const int i = from + step * (side.words + 1);
    if (i < 0 || i >= static_cast<int>(words.size()) || words[i].group != words[from].group) {
      side.ends_font = true;
      break;
    }
    // Thinner by two pixels or more; a width of 0 isn't compared.
    side.has_thinner = words[i].stroke_width > 0 && words[i].stroke_width <= words[from].stroke_width - 2;
    bold += is_bold(words[i]);
    side.is_bold = bold == 4;
    if (side.has_thinner || side.is_bold) break;
  }
  return side;
}

/// Whether the words around a bold one of small print let it stand.
bool is_supported(const GALLEY& galley, int number) {
  const FCON_WORD& word = galley.words[number];
  if (word.letters < 3 && word.small_s > 0) return false;
  const Side before = look_aside(galley.words, number, -1);
  const Side behind = look_aside(galley.words, number, 1);
  // A thinner word in the same font shows that the bold one differs from it. If the font ends on
  // both sides within ten words, there is too little to judge by.
  if (before.has_thinner || behind.has_thinner || (before.ends_font && behind.ends_font)) return true;
  const auto supports = [](const Side& side) {
    // Either at most two more words of the font follow on that side, or four of the nearest five
    // at most are bold.
    return (side.ends_font && side.words < 3) || (side.is_bold && side.words < 5);
  };
  return supports(before) || supports(behind);
}

}  // namespace

// Takes the bold mark from words whose surroundings speak against it. Votes go straight into the
// galley during the pass, so words further on are judged by neighbours that may have changed
// already.
void CBold::demote_isolated(const WordsByFont& fonts) {
  GALLEY& galley = state_.galley;
  const int words = static_cast<int>(galley.words.size());
  for (int i = 0; i < words; ++i) {
    FCON_WORD& word = galley.words[i];
    if (!is_bold(word) || is_initial(galley, i)) continue;
    // Slanted words are compared with the commonest regular stroke of their font: if that is 4, a
    // width of 6 lets the word stand and 5 doesn't.
    if (word.flags.has(WordMark::slanted) && word.alphanumeric >= 5 && word.bold > 0 &&
        word.stroke_width > fonts.of(word).regular_strokes.mode() + 1)
      continue;
    // Large print is compared with up to five words of its font on either side. If it has 7 points
    // more ink than they have, it stands out with strokes of 6 against 4, but not with 5 against
    // 4.
    if (font(word.group).cap_height > px_.px37) {
      WordMeans around;
      for (int j = std::max(i - 5, 0); j <= std::min(i + 5, words - 1); ++j)
        if (j != i && galley.words[j].group == word.group) around.add(galley.words[j]);
      const int darker = word.ink_percent - around.ink_percent();
      const bool stands_out = darker > 5 && word.stroke_width > around.stroke_width() + 1;
      // Without neighbours of the same font this can't hold, as 0 < 0 is false, and the word goes
      // on to the tests below.
      if (darker <= 10 && !stands_out && 3 * around.bold < around.words && word.bold < word.alphanumeric) {
        word_not_bold_vote(word);
        continue;
      }
    }
    if (word.bold >= 5) continue;
    // For a single letter its neighbours alone decide; its ink isn't compared.
    if (word.letters == 1) {
      if (nearest_words(galley, i).are_regular()) word_not_bold_vote(word);
      continue;
    }
    const NearestWords nearest = nearest_inked_words(galley, i);
    if (!nearest.are_regular()) continue;
    const FCON_WORD& beside = *nearest.first;
    // With 50 percent of ink a word is darker than one with 40, but not than one with 41.
    const auto is_darker_than = [&](const FCON_WORD& other) { return word.ink_percent > other.ink_percent + 9; };
    // Between two regular words it is enough to be darker than one of them. With a neighbour on
    // one side only, thicker strokes also count if that neighbour is at least four letters
    // shorter.
    if (nearest.are_on_both_sides) {
      if (is_darker_than(beside) || is_darker_than(*nearest.second)) continue;
    } else if (is_darker_than(beside) ||
               (beside.letters < word.letters - 3 && beside.stroke_width < word.stroke_width)) {
      continue;
    }
    word_not_bold_vote(word);
  }
}

// Spreads bold from each bold word over the regular ones beside it that look alike. Small print
// that its surroundings don't support loses its mark here instead.
void CBold::extend_bold_runs(const WordsByFont& fonts) {
  GALLEY& galley = state_.galley;
  const int words = static_cast<int>(galley.words.size());
  for (int i = 0; i < words; ++i) {
    FCON_WORD& word = galley.words[i];
    const bool in_table = is_in_table(word);
    if (!is_bold(word) || word.letters < 2 || (in_table && word.letters != word.alphanumeric)) continue;
    const bool is_large = font(word.group).cap_height > px_.px37;
    if (!is_large && !is_supported(galley, i)) {
      word_not_bold_vote(word);
      continue;
    }
    WordMeans run;
    run.add(word);
    // Returns the first place outside the run, which may be -1 or the number of words. The means
    // grow with each word taken in, so later words are compared with the whole run so far.
    const auto find_end = [&](int step) {
      int j = i + step;
      for (; j >= 0 && j < words; j += step) {
        const FCON_WORD& next = galley.words[j];
        if (is_bold(next) || fonts.largest(next.group) != fonts.largest(word.group)) break;
        // Not measured, but it lies within the run and so gets the vote as well.
        if (next.letters == 1) continue;
        // In small print with a mean of 40, ink of 31 is lighter and 32 isn't. Lighter ink ends
        // the run unless the strokes are thicker than the mean; strokes thinner by two or more end
        // it whatever the ink.
        const bool is_lighter = next.ink_percent < run.ink_percent() - (is_large ? 16 : 8);
        if ((is_lighter && next.stroke_width <= run.stroke_width()) || next.stroke_width < run.stroke_width() - 1)
          break;
        run.add(next);
      }
      return j;
    };
    const int first = find_end(-1) + 1;
    const int end = find_end(1);
    // Long runs are only counted, without votes. Each bold word adds its own stretch, so a gap
    // between two of them can be counted from either end.
    if (end - first >= 16) {
      words_in_long_runs_ += end - first;
      continue;
    }
    for (int j = first; j < end; ++j)
      if (!in_table || galley.words[j].letters >= 3) word_bold_vote(galley.words[j]);
  }
}

void CBold::complete_bold_lines() {
  for (const std::span<FCON_WORD> line : lines_of_words(state_.galley.words)) {
    const int words = static_cast<int>(line.size());
    const int bold = static_cast<int>(std::ranges::count_if(line, is_bold));
    if (bold < 2 || bold == words || is_in_table(line[0])) continue;
    // Exists because not all words are bold. When just one is lacking, this is that word.
    FCON_WORD& last_regular = *std::ranges::find_if_not(line.rbegin(), line.rend(), is_bold);
    const bool lacks_one = bold == words - 1;
    if (lacks_one && 2 * last_regular.alphanumeric > last_regular.letters) {
      int cap_heights = 0;
      for (const FCON_WORD& word : line) cap_heights += font(word.group).cap_height;
      const bool came_bold = last_regular.came_bold == last_regular.alphanumeric;
      // Large lines need no more evidence; in small ones at least three other words must be bold
      // and all the letters and digits of this one must have come so.
      if (cap_heights / words > px_.px37 || (bold >= 3 && came_bold)) word_bold_vote(last_regular);
    }
    // Two marks among four letters are enough; a word without letters or digits passes with 0 >=
    // 0.
    const bool are_half_bold = std::ranges::all_of(
        line, [](const FCON_WORD& word) { return is_bold(word) || 2 * word.bold >= word.alphanumeric; });
    const bool lacks_short_one =
        lacks_one && last_regular.letters <= 3 && last_regular.hyphen != last_regular.letters - 1;
    // `bold` and `lacks_one` still hold the counts from before the vote above. A short last word
    // that ends in a hyphen doesn't count as merely lacking.
    if ((bold >= 4 && are_half_bold) || (bold >= 6 && lacks_short_one))
      for (FCON_WORD& word : line) word_bold_vote(word);
  }
}

}  // namespace tevk
