#pragma once
// Words set with spaces between their letters: "T i t l e".
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class CHAR_GROUP;

/// Words of one letter in a row that may be such a word.
inline INT_THRESHOLD spacing_min_letter_run{4};

/// The spaces between single letters of a line.
struct LetterSpaces {
  int count = 0;
  int width_sum = 0;
};

/// Counts words of one letter that follow one another, while a line's groups move to their region's list.
class LETTER_RUN_COUNTER {
 public:
  explicit LETTER_RUN_COUNTER(const DLIST<CHAR_GROUP>& groups) : groups_(groups) {}

  /// To be told before the group enters the list: whether it goes on with a word or, behind a space that isn't in the
  /// list yet, begins one.
  void add_to_word(const CHAR_GROUP& group);
  void begin_word(const CHAR_GROUP& group);
  /// To be told once the last group of the line is in the list.
  void end_line();

  int longest_run() const { return longest_run_; }
  LetterSpaces spaces() const { return spaces_; }

 private:
  void count_space_before(const CHAR_GROUP* letter);

  const DLIST<CHAR_GROUP>& groups_;
  bool is_single_ = true;  // the word has one letter so far
  int run_ = 0;
  int longest_run_ = 0;
  LetterSpaces spaces_;
};

/// Both take the spaces out of such words, and mark the results of their letters. The line reaches from `first` to the
/// end of the list. The second one takes the pieces of a cut letter for one letter, and doesn't ask for letters.
void join_letter_spaced_words(LetterSpaces spaces, CHAR_GROUP* first, DLIST<CHAR_GROUP>& groups);
void join_letter_spaced_pieces(LetterSpaces spaces, CHAR_GROUP* first, DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
