/*
 * Splits the words of a galley into sentences in one pass. The first word starts a sentence and
 * the last ends one; SentenceEnds is asked about the words before the last, and a yes makes that
 * word an end and the following one a start. To judge gaps it sums up the line so far, so each
 * word must be asked about once and in order.
 */
#include "engine/fcon/sentences.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/letter_predicates.h"

namespace tevk {
namespace {

int right_of(const FCON_LETTER& letter) { return letter.left + letter.width; }

/// The words of a line so far.
struct LineSoFar {
  void add(std::span<const FCON_LETTER> word) {
    letters += static_cast<int>(word.size());
    // Gaps between words stay out, so that extent / letters is the mean width of a letter.
    extent += right_of(word.back()) - word.front().left;
  }

  int letters = 0;
  int extent = 0;
};

class SentenceEnds {
 public:
  explicit SentenceEnds(const GALLEY& galley) : galley_(galley) {}

  /// To be asked for each word but the last, in their order.
  bool ends_with(int word);

 private:
  std::span<const FCON_LETTER> letters_of(int word) const { return galley_.letters_of(galley_.words[word]); }
  bool ends_with_stop(const FCON_WORD& word) const;
  bool next_line_reaches_farther(int word) const;

  const GALLEY& galley_;
  LineSoFar line_;
};

bool SentenceEnds::ends_with_stop(const FCON_WORD& word) const {
  const std::span<const FCON_LETTER> letters = galley_.letters_of(word);
  const uint16_t last = letters.back().code;
  if (last == '!' || last == '?' || last == ':') return true;
  // A full stop ends nothing after a single letter, or in 'e.g.', where the third letter from the
  // end is a stop too.
  if (last != '.' || letters.size() < 3 || letters[letters.size() - 3].code == '.') return false;
  const int next = word.first + word.letters;
  // 'No. 5' goes on, as a digit follows the stop.
  return next >= galley_.batch_size || !is_digit(galley_.letters[next]);
}

/// Then the word ends a paragraph.
bool SentenceEnds::next_line_reaches_farther(int word) const {
  const auto next = galley_.words.begin() + word + 1;
  const auto ends_line = [](const FCON_WORD& other) { return other.flags.has(WordMark::line_end); };
  const auto end = std::find_if(next, galley_.words.end(), ends_line);
  if (end == galley_.words.end()) return false;
  const FCON_LETTER& last = letters_of(word).back();
  const FCON_LETTER& first = galley_.letters_of(*next).front();
  const int right = right_of(galley_.letters_of(*end).back());
  // With a next line from 100 to 400, a last letter ending at 290 leaves 110 free, more than a
  // third of 300.
  return first.top > last.top && right - right_of(last) > (right - first.left) / 3;
}

bool SentenceEnds::ends_with(int index) {
  constexpr int kEnoughLetters = 8;  // to know how wide they are
  const FCON_WORD& word = galley_.words[index];
  const FCON_LETTER& last = letters_of(index).back();
  const FCON_LETTER& next = letters_of(index + 1).front();
  line_.add(letters_of(index));
  if (word.flags.has(WordMark::line_end)) {
    // Cleared before the answer, so that the next line's mean starts from nothing.
    line_ = {};
    return ends_with_stop(word) || last.group != next.group || next_line_reaches_farther(index);
  }
  // Nine letters over 90 pixels have a mean of 10, so a gap of 21 ends a sentence. The count is
  // tested first, which also keeps the division from zero.
  const bool is_wide_gap =
      line_.letters > kEnoughLetters && std::abs(next.left - right_of(last)) > 2 * (line_.extent / line_.letters);
  return ends_with_stop(word) || last.group != next.group || is_wide_gap;
}

}  // namespace

void mark_sentences(GALLEY& galley) {
  if (galley.words.empty()) return;
  galley.words.front().flags.set(WordMark::sentence_start);
  galley.words.back().flags.set(WordMark::sentence_end);
  SentenceEnds ends(galley);
  for (int i = 0; i + 1 < std::ssize(galley.words); ++i) {
    if (!ends.ends_with(i)) continue;
    galley.words[i].flags.set(WordMark::sentence_end);
    galley.words[i + 1].flags.set(WordMark::sentence_start);
  }
}

}  // namespace tevk
