#include "engine/recog/words/script_readings.h"

#include <cstdint>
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

struct ScriptReadings {
  SC_WORD slots;
  SLIST<WORD_CHOICE> words;

  /// Words that dictionaries have come first.
  std::pair<bool, int> rating() const {
    if (words.empty()) return {false, INT32_MIN};
    return {words.front()->kind == WordKind::system_dictionary, words.front()->pri};
  }
};

ScriptReadings read_in_script(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions, int language,
                              WordLetters letters) {
  write_in_script(word, region, language);
  const SC_WORD slots = build_source_word_choices(word, region, piece_transitions, letters);
  rate_source_word_choices(slots, RatingMode::in_word_loop, word, region);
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
    write_in_script(word, region, language);
    own.words.front()->language = language;
  }
  word.words = std::move(chosen.words);
  return chosen.slots;
}

}  // namespace tevk
