#include "engine/recog/words/script_readings.h"

#include "engine/recog/recog_context.h"
#include "engine/recog/words/word_ranking.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kLatinScript = 9;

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
  int letters_for_it = 0;  // of the best reading, less those of the other script
};

ScriptReadings read_in_script(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions, int language) {
  write_in_script(word, region, language);
  const SC_WORD slots = build_source_word_choices(word, region, piece_transitions);
  rate_source_word_choices(slots, RatingMode::in_word_loop, word, region);
  sort_word_choices(word.words);
  const int vote = word.words.empty() ? 0 : word_script_vote(*word.words.front());
  return {slots, std::move(word.words), language == kRussian ? vote : -vote};
}

}  // namespace

SC_WORD build_choices_in_two_scripts(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions) {
  ScriptReadings cyrillic = read_in_script(word, region, piece_transitions, kRussian);
  ScriptReadings latin = read_in_script(word, region, piece_transitions, kLatinScript);
  const int lead = cyrillic.letters_for_it - latin.letters_for_it;
  const bool expects_cyrillic = recog_context().primary_language == kRussian && cyrillic.letters_for_it > 0;
  const bool is_cyrillic = lead > 0 || (lead == 0 && expects_cyrillic);
  ScriptReadings& chosen = is_cyrillic ? cyrillic : latin;
  word_list_clear(is_cyrillic ? latin.words : cyrillic.words);
  if (is_cyrillic) {
    write_in_script(word, region, kRussian);
    chosen.words.front()->language = kRussian;
  }
  word.words = std::move(chosen.words);
  return chosen.slots;
}

}  // namespace tevk
