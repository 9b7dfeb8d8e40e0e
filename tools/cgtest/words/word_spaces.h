#pragma once
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Counts how the spaces of linked words were told, and logs each gap with what is usual in its font.
class WordSpaces {
 public:
  /// `counts` are by `WordCounter`.
  WordSpaces(const PAGE_PAIR& pages, std::vector<int>& counts) : pages_(pages), counts_(counts) {}

  /// The gaps in a word that was read as one, and the space behind it.
  void check_word_spaces(const CharRange& result) const;
  /// The spaces that part a word of the reference, which is linked to its pieces.
  void count_added(const DIFF_SPAN& reference) const;
  /// The spaces that the result lacks between words of the reference, which it is linked to.
  void count_dropped(const DIFF_SPAN& result) const;

 private:
  void count_added_behind(const CharRange& piece) const;
  /// Counts the next gap between two characters of the result that the spacing took for none; `from` moves behind it.
  bool count_dropped_gap(int& from, int to) const;
  void count_pitch(int character, int fixed_pitch_counter, int proportional_counter) const;

  const PAGE_PAIR& pages_;
  std::vector<int>& counts_;
};

}  // namespace tevk
