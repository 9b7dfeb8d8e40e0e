/*
 * Reads the same word twice, first in the script of the page and then in Latin, and keeps the
 * readings with the better rating. Both passes rewrite the codes of the same choices in place, so
 * only the last script written is in them afterwards. Each pass moves its readings out of the
 * word, which leaves the list free for the next one, and the winner's are moved back at the end.
 */
#include "engine/recog/words/script_readings.h"

#include <algorithm>
#include <cstdint>
#include <string_view>
#include <tuple>
#include <utility>

#include "engine/model/codes/page_languages.h"
#include "engine/recog/words/word_ranking.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;

/// Takes letters that look alike in both scripts for those of one.
void write_in_script(const WORD_ARC& word, const POLY_REGN& region, int language) {
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    for (const CHAR_RESULT* result : group->starting_results) {
      for (CHOICE* choice : result->choices) {
        for (int i = 0; i < choice->code_count; ++i) {
          choice->codes[i] = ChrPageModify2Language(choice->codes[i], language);
        }
      }
    }
  }
}

/// Latin capitals stand beside other letters in names.
bool has_two_scripts(std::u16string_view text) {
  // Capitals are left out: a Latin 'A' among Greek letters is accepted, but one Latin 'a' makes
  // two scripts.
  const auto is_small_latin = [](char16_t code) { return code < kFirstNonLatin && ChrUIsLower(code); };
  const auto is_other = [](char16_t code) { return code >= kFirstNonLatin && ChrUIsAlpha(code); };
  return std::ranges::any_of(text, is_small_latin) && std::ranges::any_of(text, is_other);
}

struct ScriptReadings {
  SC_WORD slots;
  SLIST<WORD_CHOICE> words;

  /// Words that dictionaries have come first, and those in two scripts last.
  std::tuple<bool, bool, int> rating() const {
    // The lowest rating there is, so an empty list never beats the other.
    if (words.empty()) return {false, false, INT32_MIN};
    const WORD_CHOICE& best = *words.front();
    // Compared from left to right: a reading in one script with a pri of 10 beats a dictionary
    // word in two scripts with 90.
    return {!has_two_scripts(best.text), best.kind == WordKind::system_dictionary, best.pri};
  }
};

ScriptReadings read_in_script(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions, int language,
                              WordLetters letters) {
  write_in_script(word, region, language);
  const SC_WORD slots = build_source_word_choices(word, region, piece_transitions, letters);
  rate_source_word_choices(slots, RatingMode::in_word_loop, word, region);
  // Needed before the rating, which looks at the first reading only.
  sort_word_choices(word.words);
  return {slots, std::move(word.words)};
}

}  // namespace

SC_WORD build_choices_in_two_scripts(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions) {
  const int language = special_language_code();
  ScriptReadings own = read_in_script(word, region, piece_transitions, language, WordLetters::other);
  ScriptReadings latin = read_in_script(word, region, piece_transitions, kEnglish, WordLetters::latin);
  // Figures alone are no Latin word.
  const bool is_latin = latin.rating() > own.rating() && word_script_vote(*latin.words.front()) < 0;
  ScriptReadings& chosen = is_latin ? latin : own;
  word_list_clear(is_latin ? own.words : latin.words);
  if (!is_latin && !own.words.empty()) {
    // The Latin pass has left Latin codes in the choices, so those of the page's script are put
    // back.
    write_in_script(word, region, language);
    own.words.front()->language = language;
  }
  word.words = std::move(chosen.words);
  return chosen.slots;
}

}  // namespace tevk
