/*
 * Asks the dictionary search about the two parts of a word, for two opposite ends.
 * is_inside_known_word tells whether a gap lies in a dictionary word that can't be parted there;
 * test_multiword_split looks for a place where both parts are words and puts a space in. Both
 * describe the parts as spans of character groups, so a cut is possible only where a result
 * begins.
 */
#include "engine/recog/spacing/joined_words.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/recog/search/state_search.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr std::size_t kFewestCharacters = 4;

// Only the number of readings matters; the list that the search fills is cleared before returning.
bool is_in_dictionary(const WordSpan& span, const StateSearch& search = {}) {
  SLIST<WORD_CHOICE> words;
  const bool found = run_state_search(span, search, words) > 0;
  word_list_clear(words);
  return found;
}

/// An 'l' may be a capital I.
bool may_begin_word(char16_t code) { return code == u'l' || ChrUIsUpper(code) || ChrUIsDigit(code); }

/// Where the second word begins; the end when there is none.
std::size_t find_second_word(std::span<const PathCell> word, std::size_t first, POLY_REGN& region) {
  CHAR_GROUP* const begin = word.front().word.start->first_group;
  CHAR_GROUP* const end = word.front().word.last->end_group;
  // Starts two behind the first letter, so the first word has at least two characters. A failed
  // lookup doesn't end the search: later capitals, digits and 'l's are tried as well.
  for (std::size_t i = first + 2; i < word.size(); ++i) {
    const char16_t code = word[i].code();
    if (!may_begin_word(code)) {
      if (!ChrUIsLower(code)) break;
      continue;
    }
    CHAR_GROUP* const middle = word[i].result.first_group;
    // The two results must share the group boundary, since both spans are cut at `middle`.
    if (word[i - 1].result.end_group == middle && is_in_dictionary({region, begin, middle}) &&
        is_in_dictionary({region, middle, end})) {
      return i;
    }
  }
  return word.size();
}

/// A name in two words has no more room between them than between its letters.
bool is_widest_gap(std::span<const PathCell> word, std::size_t second) {
  const auto gap_before = [&](std::size_t i) { return word[i].result.box.left - word[i - 1].result.box.right; };
  for (std::size_t i = 1; i < word.size(); ++i) {
    // A tie counts against the split: another gap just as wide is enough to fail it.
    if (i != second && gap_before(i) >= gap_before(second)) return false;
  }
  return true;
}

}  // namespace

bool is_inside_known_word(const PathCell& left, const PathCell& right, POLY_REGN& region) {
  const WORD_CHOICE& reading = *region.word_positions[left.word_index].choice;
  if (left.word_index != right.word_index || reading.kind > WordKind::system_dictionary ||
      reading.entries.size() < kFewestCharacters) {
    return false;
  }
  CHAR_GROUP* const middle = right.result.first_group;
  constexpr StateSearch kAsRead{.look_alikes_only = true};
  // One part that isn't found is enough to keep the word whole.
  return !is_in_dictionary({region, left.word.start->first_group, middle}, kAsRead) ||
         !is_in_dictionary({region, middle, left.word.last->end_group}, kAsRead);
}

void test_multiword_split(std::span<const PathCell> word, SPACE_EDITS& edits) {
  if (word.size() < kFewestCharacters) return;
  const WORD_CHOICE& reading = *edits.region().word_positions[word.front().word_index].choice;
  if (reading.flags.has(WordFlag::head)) return;  // a word of the dictionary
  const auto first_letter = std::ranges::find_if(word, [](const PathCell& cell) { return ChrUIsAlpha(cell.code()); });
  const auto first = static_cast<std::size_t>(first_letter - word.begin());
  // Asks for a capital or another letter without lower case, then a small letter. In "NewYork"
  // `first` is 0 and the second word is found at 3.
  if (first + 3 >= word.size() || ChrUIsLower(word[first].code()) || !ChrUIsLower(word[first + 1].code())) return;
  const std::size_t second = find_second_word(word, first, edits.region());
  if (second + 1 >= word.size() || !ChrUIsLower(word[second + 1].code())) return;
  CHAR_GROUP* space = edits.insert(BreakKind::real, word[second - 1].result, word[second].result);
  // With a capital behind it and the widest gap of the word, the space stays a real one. Otherwise
  // it stays in the list, but its space readings are recoded to none.
  if (!space || (ChrUIsUpper(word[second].code()) && is_widest_gap(word, second))) return;
  for (CHOICE* choice : space->starting_results.front()->choices) {
    if (choice->codes[0] == kSpaceChoice) choice_set_code(*choice, kNoSpaceChoice);
  }
}

}  // namespace tevk
