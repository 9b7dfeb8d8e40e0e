/*
 * Makes words bold that stand beside bold ones or fill a gap in a bold line.
 * CBold::promote_between_bold goes through each line from left to right, passes over light words,
 * and leaves the single word to promote_beside_bold, which looks at its size, ink, strokes and
 * neighbours. A word promoted on the way counts as bold for those after it. The searches for
 * neighbours stay within the line and prefer one word on either side.
 */
#include "engine/fcon/bold/word_neighbours.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/bold/word_fonts.h"
#include "engine/fcon/bold/word_runs.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/words.h"

namespace tevk {
namespace {

using Step = int (*)(const GALLEY& galley, int word);

/// The next word in a direction; one behind it when that has no ink.
int step_to_ink(const GALLEY& galley, int word, Step step) {
  // Skips a single word without ink. If the line ends behind that one, it is returned after all; a
  // negative number means there is no word.
  const int next = step(galley, word);
  if (next < 0 || galley.words[next].ink_percent > 0) return next;
  const int behind = step(galley, next);
  return behind < 0 ? next : behind;
}

// At the start or end of a line both words come from the same side, the nearer one first. The
// second is then null if the line has no more words, and the third value stays unset, since they
// don't enclose the word.
template <class Before, class Behind>
NearestWords find_nearest(const GALLEY& galley, int word, Before before, Behind behind) {
  const auto at = [&](int i) { return i < 0 ? nullptr : &galley.words[i]; };
  const int previous = before(word);
  const int next = behind(word);
  if (previous >= 0 && next >= 0) return {at(previous), at(next), true};
  if (next >= 0) return {at(next), at(behind(next))};
  if (previous >= 0) return {at(previous), at(before(previous))};
  return {};
}

/// Letters that are dark and as high as in headlines.
int count_large_letters(std::span<const FCON_LETTER> letters, const BOLD_LENGTHS& px) {
  return static_cast<int>(std::ranges::count_if(letters, [&](const FCON_LETTER& letter) {
    if (letter.ink_percent < 50 || (is_one_of(letter.code, "ilI") && letter.style.has(LetterStyle::SansSerif)))
      return false;
    // Letters that rise above or hang below the small ones are measured like capitals, against
    // px80; other small letters need only exceed px60.
    const bool is_tall = is_capital(letter) || is_one_of(letter.code, "bdfghijklpqty");
    return is_tall ? letter.height > px.px80 : is_lowercase(letter) && letter.height > px.px60;
  }));
}

bool is_light(const FCON_WORD& word, const FONT_GROUP& font, const BOLD_LENGTHS& px) {
  // Larger print counts as light only below 30 percent ink, smaller print already below 45. A
  // single character is never light.
  return word.alphanumeric >= 2 && word.ink_percent < (font.cap_height <= px.px60 ? 45 : 30);
}

/// The word is the only one in its line that isn't bold.
void promote_in_bold_line(FCON_WORD& word, std::span<const FCON_WORD> line) {
  // The average includes the word itself. With ink 50, 52 and 42 it is 48, and two bold words
  // allow 10 less, so 42 is dark enough. Beside a single bold word the allowance is 5, and half of
  // the letters must be bold too.
  int ink = 0;
  for (const FCON_WORD& other : line) ink += other.ink_percent;
  ink /= static_cast<int>(line.size());
  const std::size_t bold = line.size() - 1;
  const bool is_half_bold = 2 * word.bold == word.letters;
  const bool is_dark = word.ink_percent >= ink - (bold == 1 ? 5 : 10);
  // Five bold words decide without regard to ink. The mark also keeps verify_by_fonts from taking
  // the word as a candidate.
  if (bold >= 5) word.flags.set(WordMark::bold_line);
  if (bold >= 5 || (is_dark && (bold > 1 || is_half_bold))) word_bold_vote(word);
}

}  // namespace

// The height is compared with the first letter of the next word, in whatever line that is, so the
// last word can't be an initial.
bool is_initial(const GALLEY& galley, int number) {
  if (number + 1 >= static_cast<int>(galley.words.size())) return false;
  const FCON_WORD& word = galley.words[number];
  const FCON_LETTER& letter = galley.letters[word.first];
  return word.letters == 1 && letter.status.has(LetterStatus::marked_space) &&
         letter.height > 2 * galley.letters[galley.words[number + 1].first].height;
}

NearestWords nearest_words(const GALLEY& galley, int word) {
  return find_nearest(
      galley, word, [&](int i) { return previous_word_in_line(galley, i); },
      [&](int i) { return next_word_in_line(galley, i); });
}

// Unlike nearest_words, looks past one neighbour without ink, since its density and strokes would
// say nothing.
NearestWords nearest_inked_words(const GALLEY& galley, int word) {
  return find_nearest(
      galley, word, [&](int i) { return step_to_ink(galley, i, previous_word_in_line); },
      [&](int i) { return step_to_ink(galley, i, next_word_in_line); });
}

void CBold::promote_between_bold() {
  for (const std::span<FCON_WORD> line : lines_of_words(state_.galley.words)) {
    const int others = static_cast<int>(line.size()) - 1;
    int bold = count_bold(line);
    for (FCON_WORD& word : line) {
      if (is_bold(word) || is_light(word, font(word.group), px_)) continue;
      promote_beside_bold(static_cast<int>(&word - state_.galley.words.data()));
      // The count doesn't include this word yet, so equality means that each other word of the
      // line is bold. A word alone in its line has no others and is left out.
      if (bold == others && others > 0) promote_in_bold_line(word, line);
      bold += is_bold(word);
    }
  }
}

// Large dark letters and initials are decided first and need no neighbours. The tests after that
// each add a vote of their own, so one word can get several.
void CBold::promote_beside_bold(int number) {
  const GALLEY& galley = state_.galley;
  FCON_WORD& word = state_.galley.words[number];
  const std::span<const FCON_LETTER> its_letters = state_.galley.letters_of(word);
  const int large = count_large_letters(its_letters, px_);
  if (large >= 2 || (is_initial(galley, number) && its_letters[0].ink_percent > 40)) {
    word_bold_vote(word);
    return;
  }
  const auto is_as_dark = [&](int ink_percent) { return std::abs(word.ink_percent - ink_percent) < 8; };
  const NearestWords inked = nearest_inked_words(galley, number);
  if (inked.are_bold()) {
    const bool is_large = large > 0 && 2 * large >= word.letters;
    // At most one letter is large here, as two have returned above. So is_large can only hold for
    // words of one or two letters.
    if (is_large || is_as_dark((inked.first->ink_percent + inked.second->ink_percent) / 2)) word_bold_vote(word);
  } else if (inked.are_both() && !inked.are_regular()) {
    const bool is_first_bold = is_bold(*inked.first);
    const FCON_WORD& bold = is_first_bold ? *inked.first : *inked.second;
    const FCON_WORD& regular = is_first_bold ? *inked.second : *inked.first;
    // Between a bold and a regular word the strokes must side clearly with the bold one: with 8
    // for it and for this word, the regular one may have 6 at most.
    if (bold.stroke_width >= 7 && word.stroke_width >= bold.stroke_width && is_as_dark(bold.ink_percent) &&
        regular.stroke_width < bold.stroke_width - 1)
      word_bold_vote(word);
  }

  const NearestWords nearest = nearest_words(galley, number);
  const bool is_short = word.alphanumeric >= 1 && word.alphanumeric <= 2 && word_digit_count(galley, word) == 0;
  const bool begins_line = word.flags.has(WordMark::line_start);
  // Ink and strokes of one or two letters aren't asked, only the direct neighbours. At the start
  // of a line both stand behind the word, and the nearer must have two characters itself.
  if (is_short && nearest.are_bold() && (!begins_line || nearest.first->alphanumeric >= 2)) word_bold_vote(word);
  const int next = next_word_in_line(galley, number);
  // A dollar sign follows the weight of the amount behind it.
  const bool is_dollar = word.letters == 1 && its_letters[0].code == '$';
  if (is_dollar && next >= 0 && is_bold(galley.words[next]) && word_digit_count(galley, galley.words[next]) > 0)
    word_bold_vote(word);
}

}  // namespace tevk
