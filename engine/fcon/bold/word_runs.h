/*
 * Cuts a list of words into consecutive runs wherever a test on two neighbours fails, and counts
 * or votes on the weight of such runs. The spans point into the caller's list, so a vote through
 * them changes the words themselves, and adding or removing words makes them invalid.
 */
#pragma once
// Words that stand together.
#include <algorithm>
#include <span>
#include <vector>

#include "engine/fcon/words.h"

namespace tevk {

inline bool is_bold(const FCON_WORD& word) { return word.flags.has(WordMark::bold); }
inline int count_bold(std::span<const FCON_WORD> words) {
  return static_cast<int>(std::ranges::count_if(words, is_bold));
}

inline void vote(std::span<FCON_WORD> words, bool bold) {
  for (FCON_WORD& word : words) (bold ? word_bold_vote : word_not_bold_vote)(word);
}

/// Parts words wherever two neighbours don't belong together.
template <class Words, class Belongs>
std::vector<std::span<FCON_WORD>> runs_of_words(Words& words, Belongs belong_together) {
  std::vector<std::span<FCON_WORD>> runs;
  for (auto first = words.begin(); first != words.end();) {
    // A run holds at least its first word, so the loop moves on; an empty list gives no runs.
    auto end = std::next(first);
    while (end != words.end() && belong_together(*std::prev(end), *end)) ++end;
    runs.emplace_back(first, end);
    first = end;
  }
  return runs;
}

// The mark sits on a line's last word, so only the left neighbour is asked.
template <class Words>
std::vector<std::span<FCON_WORD>> lines_of_words(Words& words) {
  return runs_of_words(words,
                       [](const FCON_WORD& word, const FCON_WORD&) { return !word.flags.has(WordMark::line_end); });
}

template <class Words>
std::vector<std::span<FCON_WORD>> zones_of_words(Words& words) {
  return runs_of_words(words, [](const FCON_WORD& a, const FCON_WORD& b) { return a.zone == b.zone; });
}

}  // namespace tevk
