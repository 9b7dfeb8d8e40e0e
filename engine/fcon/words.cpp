/*
 * Cuts a batch into words at the letters marked as word starts, and sums up for each what its
 * letters tell of weight, slant and strokes. build_fcon_words makes the list anew, so indexes of
 * words kept from before no longer hold. The neighbour functions rely on the line marks it sets.
 * The votes then change a word's flags, and in part its counts, so the order and number of votes
 * matter.
 */
#include "engine/fcon/words.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/sentences.h"

namespace tevk {
namespace {

/// Adds up values, for their mean.
struct Sum {
  void add(int value) {
    sum += value;
    ++count;
  }
  // Cuts off where the next one rounds: 11 over 4 gives 2 here and 3 there. Both give 0 without
  // values.
  int mean() const { return count == 0 ? 0 : sum / count; }
  int rounded_mean() const { return count == 0 ? 0 : (sum + count / 2) / count; }

  int sum = 0;
  int count = 0;
};

int ink_percent_of(std::span<const FCON_LETTER> letters) {
  Sum ink;
  for (const FCON_LETTER& letter : letters) {
    // The stem of these fills most of the box in any weight, so their share of ink would raise the
    // mean.
    if (is_letter_or_digit(letter) && !is_one_of(letter.code, "ilI")) ink.add(letter.ink_percent);
  }
  return ink.mean();
}

/// A 7 has a stroke of its own kind, which counts only when there is nothing else.
int stroke_width_of(const GALLEY& galley, const FCON_WORD& word) {
  const std::span<const FCON_LETTER> letters = galley.batch();
  Sum strokes;
  Sum of_sevens;
  // Leaves out the first and last letter of the batch, as the loop reads a neighbour on both
  // sides.
  const int first = std::max(word.first, 1);
  const int end = std::min(word.first + word.letters, galley.batch_size - 1);
  for (int i = first; i < end; ++i) {
    const FCON_LETTER& letter = letters[i];
    // Several characters that were made of one share its box.
    const bool is_alone = letters[i - 1].left != letter.left && letters[i + 1].left != letter.left;
    if (letter.stroke_width > 0 && is_alone) (letter.code == '7' ? of_sevens : strokes).add(letter.stroke_width);
  }
  return strokes.count > 0 ? strokes.rounded_mean() : of_sevens.rounded_mean();
}

void count_letters(std::span<const FCON_LETTER> letters, FCON_WORD& word) {
  int slanted = 0;
  for (const FCON_LETTER& letter : letters) {
    if (!is_letter_or_digit(letter)) continue;
    ++word.alphanumeric;
    word.capitals += is_capital(letter);
    word.small_s += letter.code == 's';
    word.bold += letter.status.has(LetterStatus::bold);
    word.came_bold += letter.style.has(LetterStyle::Bold);
    word.for_bold += letter.status.has(LetterStatus::for_bold);
    word.against_bold += letter.status.has(LetterStatus::against_bold);
    slanted += letter.style.has(LetterStyle::Italic);
  }
  // Half is enough: 2 of 4 make the word slanted. The test for more than 0 keeps words of mere
  // signs from passing as 0 of 0.
  word.flags.set(WordMark::slanted, slanted > 0 && 2 * slanted >= word.alphanumeric);
}

FCON_WORD build_fcon_word(GALLEY& galley, int first, int last) {
  FCON_WORD word;
  word.first = first;
  word.letters = last - first + 1;
  const std::span<FCON_LETTER> letters = galley.letters_of(word);
  count_letters(letters, word);
  for (int i = 0; i < word.letters; ++i) {
    // The word isn't in the list yet, so the list's size is the index it will get. It has to be
    // appended before another is built.
    letters[i].word = static_cast<int>(galley.words.size());
    // With several hyphens the last one stays.
    if (letters[i].code == '-') word.hyphen = i;
  }
  word.zone = letters.front().zone;
  word.group = letters.back().group;
  word.ink_percent = ink_percent_of(letters);
  // Needs `first` and `letters`, set above.
  word.stroke_width = stroke_width_of(galley, word);
  word.flags.set(WordMark::line_end, letters.back().status.has(LetterStatus::line_end));
  return word;
}

/// Calls `take(first, last)` for the letters of each word.
template <class Take>
void for_words(const GALLEY& galley, Take take) {
  for (int first = 0; first < galley.batch_size; ++first) {
    if (!galley.letters[first].status.has(LetterStatus::word_start)) continue;
    const int last = word_end_of(galley, first);
    take(first, last);
    // Goes on behind the word. Letters ahead of the first word start belong to no word and are
    // passed over.
    first = last;
  }
}

}  // namespace

void mark_small_capital_words(GALLEY& galley) {
  for_words(galley, [&galley](int first, int last) {
    const auto word = galley.batch().subspan(first, last - first + 1);
    const auto is_letter = [](const FCON_LETTER& letter) { return is_capital(letter) || is_lowercase(letter); };
    const auto reference = std::ranges::find_if(word, is_letter);
    bool has_small_capitals = false;
    for (auto letter = reference; letter != word.end(); ++letter) {
      // Ends the work on this word only: one with a lowercase letter or a second full capital
      // stays unmarked.
      if (is_lowercase(*letter)) return;
      if (letter == reference || !is_capital(*letter)) continue;
      if (!is_small_beside(*letter, *reference)) return;
      has_small_capitals = true;
    }
    // Small capitals can only have been found after a reference, so it points to a letter here.
    if (has_small_capitals) reference->status.set(Flags(LetterStatus::small_capital) | LetterStatus::first_capital);
    // Also reached by words without letters and by those with a single capital.
    for (FCON_LETTER& letter : word) letter.status.set(LetterStatus::weight_unknown);
  });
}

void build_fcon_words(FCON_STATE& state) {
  GALLEY& galley = state.galley;
  galley.words.clear();
  for_words(galley, [&galley](int first, int last) {
    // Has to be read before the new word is appended, while `back()` is still the one before.
    const bool begins_line = galley.words.empty() || galley.words.back().flags.has(WordMark::line_end);
    galley.words.push_back(build_fcon_word(galley, first, last));
    galley.words.back().flags.set(WordMark::line_start, begins_line);
  });
  mark_sentences(galley);
}

int previous_word_in_line(const GALLEY& galley, int word) {
  const bool inside = word > 0 && word < static_cast<int>(galley.words.size());
  return inside && !galley.words[word].flags.has(WordMark::line_start) ? word - 1 : -1;
}

int next_word_in_line(const GALLEY& galley, int word) {
  const bool inside = word >= 0 && word + 1 < static_cast<int>(galley.words.size());
  return inside && !galley.words[word].flags.has(WordMark::line_end) ? word + 1 : -1;
}

void word_bold_vote(FCON_WORD& word) {
  if (word.against_bold > 1) return;
  // The first vote only uses up the single objection; the next one makes the word bold.
  if (word.against_bold == 1 && word.for_bold == 0) {
    word.against_bold = 0;
  } else {
    word.flags.set(WordMark::bold);
  }
}

void word_not_bold_vote(FCON_WORD& word) {
  // Each letter for bold costs one vote as long as none is against: with two, the third vote
  // clears the flag.
  if (word.for_bold > 0 && word.against_bold == 0) {
    --word.for_bold;
  } else {
    word.flags.clear(WordMark::bold);
  }
}

void word_score_decision(FCON_WORD& word, std::span<const LetterScore> letters) {
  int sum = 0, weights = 0, positive = 0, negative = 0;
  for (const auto& [value, weight] : letters) {
    // A negative weight turns the value round, but its size still counts in the divisor: 20 with
    // weight 2 and 10 with weight -1 give 30 / 3 = 10.
    sum += value * weight;
    weights += std::abs(weight);
    positive += weight > 0;
    negative += weight < 0;
  }
  if (weights == 0) return;
  const int mean = sum / weights;
  // Regular wins when more than a third of the letters count against bold, whatever the mean: 2 of
  // 5 do, 1 of 3 doesn't.
  if (mean < -10 || 3 * negative > positive + negative) {
    word.flags.clear(Flags(WordMark::bold) | WordMark::set_bold);
    word.flags.set(WordMark::set_regular);
  } else if (positive >= 4 && mean >= 10) {
    word.flags.clear(WordMark::set_regular);
    word.flags.set(WordMark::set_bold);
  } else if (mean >= 12) {
    word_bold_vote(word);
  }
}

bool short_word_bold_test(const FCON_WORD& word) {
  switch (word.letters) {
    case 1:
      return word.alphanumeric > 0 && word.bold == word.alphanumeric;
    case 2:
    case 3:
      // Signs count as letters of the word but not here. Of three alphanumeric ones two must be
      // bold, of two both.
      return word.bold > word.alphanumeric / 2;
    case 4:
      return word.alphanumeric >= 2 && word.bold >= 2;
    default:
      return false;
  }
}

int word_code_count(const GALLEY& galley, const FCON_WORD& word, uint16_t code) {
  return static_cast<int>(std::ranges::count(galley.letters_of(word), code, &FCON_LETTER::code));
}

int word_digit_count(const GALLEY& galley, const FCON_WORD& word) {
  return static_cast<int>(std::ranges::count_if(galley.letters_of(word), is_digit));
}

}  // namespace tevk
