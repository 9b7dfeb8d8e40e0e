/*
 * Finds the readings of a word, scores them and sorts the best to the front. The readings come
 * from a new search or, if the fingerprint kept in the word still fits, from the last one; their
 * scores land in `pri`, by which the list is then ordered. When dictionaries accept a reading,
 * characters that were only guessed are searched for in the image, and the ranking runs a second
 * time.
 */
#include "engine/recog/words/word_ranking.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/model/codes/page_languages.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/corrections/bare_strokes.h"
#include "engine/recog/corrections/clear_codes.h"
#include "engine/recog/corrections/initial_i.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/search/chop_search.h"
#include "engine/recog/words/bracket_pairs.h"
#include "engine/recog/words/script_readings.h"
#include "engine/recog/words/word_fingerprint.h"
#include "engine/recog/words/word_keys.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

SC_WORD find_readings(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions) {
  if (special_language_enabled()) return build_choices_in_two_scripts(word, region, piece_transitions);
  const bool may_guess = !piece_transitions.empty();
  const uint64_t cells = may_guess ? 0 : cells_fingerprint(word, region);
  // The readings count as well as the cells, so a list that changed since the last search is built
  // anew. A list that is kept was sorted by score, hence the return to the order of its sources.
  if (!may_guess && word.fingerprint == cells + readings_fingerprint(word)) return restore_source_order(word);
  const SC_WORD readings = build_source_word_choices(word, region, piece_transitions);
  // Readings found with piece transitions must not be taken over by a later call without them, so
  // no fingerprint is kept.
  word.fingerprint = may_guess ? 0 : cells + readings_fingerprint(word);
  return readings;
}

int rank_word_choices(WORD_ARC& word, POLY_REGN& region, RatingMode mode, PieceTransitions piece_transitions) {
  sort_word_cell_results(word, region);
  const SC_WORD readings = find_readings(word, region, piece_transitions);
  rate_source_word_choices(readings, mode, word, region);
  sort_word_choices(word.words);
  return word.dictionary_count = dictionary_reading_count(readings);
}

/// A character that was put together from look-alikes, and that nobody has seen in the image yet.
bool is_guess(const CHOICE& choice) {
  const bool is_made_up = choice.source == CHOICE_SOURCE::AMBI || choice.source == CHOICE_SOURCE::WILDCARD;
  const bool is_dirt = choice_code_at(choice, 0) == kEmptyCode;
  return is_made_up && !is_dirt && !choice.flags.has(ChoiceFlag::verified);
}

/// The guesses in the readings that are likely to be taken.
std::vector<WORD_ENTRY> guesses_of(const WORD_ARC& word) {
  std::vector<WORD_ENTRY> guesses;
  for (const WORD_CHOICE* reading : word.words) {
    if (reading != word.words.front() && reading->kind > WordKind::system_dictionary) continue;
    for (const WORD_ENTRY& entry : reading->entries) {
      if (is_guess(*entry.choice)) guesses.push_back(entry);
    }
  }
  return guesses;
}

/// Cuts the image so that the guesses can be read in it; whether there were any.
bool cut_out_guesses(const WORD_ARC& word, POLY_REGN& region) {
  const std::vector<WORD_ENTRY> guesses = guesses_of(word);
  for (const auto& [result, choice] : guesses) {
    // Readings can share a choice, and an earlier turn of this loop may have verified it or
    // retired its result.
    if (result->retired || choice->flags.has(ChoiceFlag::verified)) continue;
    search_chops_in_span(span_of(*result, region), choice_codes(*choice), static_cast<int>(word.start->font));
    choice->flags.set(ChoiceFlag::verified);
  }
  return !guesses.empty();
}

/// The first slot with the same characters: most searches find the same word. At the latest the reading's own.
std::size_t find_twin(const WORD_CHOICE& reading, const SC_WORD& readings) {
  return std::ranges::find_if(readings,
                              [&](const WORD_CHOICE* other) {
                                return other && other->cls == reading.cls && other->entries == reading.entries;
                              }) -
         readings.begin();
}

}  // namespace

int rerank_word(WORD_ARC& word, POLY_REGN& region, RatingMode mode, PieceTransitions piece_transitions) {
  word.flags.clear(ArcFlag::rerank);
  int count = rank_word_choices(word, region, mode, piece_transitions);
  if (count > 0 && cut_out_guesses(word, region)) {
    prune_line_words(word, region);
    // The second round uses the scores of before_word_loop whatever mode was asked for. Guesses
    // that turn up only now are not cut out in this call.
    count = rank_word_choices(word, region, RatingMode::before_word_loop, {});
  }
  return word.words.empty() ? -1 : count;
}

int word_tree_number(RatingMode mode, const SC_WORD& readings) {
  constexpr int kTreesOfSlot = 4;  // one for each mode, and one that tells text from dirt
  // Modes run from 0 to 2 within each block of four: in_word_loop (1) with slot 2 gives 1 + 4 * 2
  // = 9.
  return static_cast<int>(mode) + kTreesOfSlot * word_source_slot(readings);
}

void rate_source_word_choices(const SC_WORD& readings, RatingMode mode, const WORD_ARC& word, const POLY_REGN& region) {
  const bool unrivalled = !readings[kTopChoice2];
  const DIM_TREE& tree = recog_context().model.word_trees[word_tree_number(mode, readings)];
  std::array<int, kWordSourceCount> scores{};
  for (std::size_t i = 0; i < readings.size(); ++i) {
    WORD_CHOICE* const reading = readings[i];
    if (!reading) continue;
    reading->flags.set(WordFlag::unrivalled, unrivalled);
    // A twin in an earlier slot has its score already, so equal readings cost one lookup; a
    // reading without one finds itself, and twin equals i.
    if (const std::size_t twin = find_twin(*reading, readings); twin < i) {
      scores[i] = scores[twin];
    } else {
      // A word of which nothing is read isn't done.
      scores[i] = reading->text.empty() ? kNoCost : dimtree_lookup(tree, 0, word_model_key(*reading, readings));
    }
    // One point less puts other kinds behind a dictionary word of equal score: -1801 against
    // -1800. `scores` keeps the value before the deduction, so a twin isn't charged twice.
    reading->pri = scores[i] - (reading->kind != WordKind::system_dictionary);
    word_choice_total(*reading);
  }
  rate_initial_i(readings, word, region);
  rate_bare_strokes(readings);
  rate_clear_codes(readings);
  rate_brackets(readings);
}

void sort_word_choices(SLIST<WORD_CHOICE>& readings) {
  readings.sort([](const WORD_CHOICE* a, const WORD_CHOICE* b) { return b->pri - a->pri; });
  const WORD_CHOICE* top = readings.front();
  // Looks at the top reading alone, so it has to follow the sort.
  if (top && top->text.find_first_of(u"I1") != top->text.npos) {
    prefer_tall_letter_reading(readings, FollowingWord::unknown);
  }
}

}  // namespace tevk
