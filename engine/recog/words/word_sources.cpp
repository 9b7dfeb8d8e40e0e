/*
 * Runs several searches over one word and files the best readings of each in fixed slots, with a
 * kind and a rank that tell later which search they came from. The searches hand back owned lists
 * that may be empty; `build_source_word_choices` releases the readings it has places for into the
 * word's list, and the slots merely point at them there. Kind and rank are enough to work out the
 * slots again from the list, which is how the filing order can be restored. Switches in the
 * recognition context decide whether dictionary and trigram searches take part.
 */
#include "engine/recog/words/word_sources.h"

#include <memory>
#include <optional>
#include <vector>

#include "engine/recog/recog_context.h"
#include "engine/recog/search/state_search.h"
#include "engine/recog/search/word_paths.h"
#include "engine/recog/words/bracket_pairs.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD topchoice_weight{0.2};
DOUBLE_THRESHOLD viterbi_weight{0.5};
// Letters tell words apart although an enabled language shares its script with others: for the search by them, and for
// the scores of what all searches found.
INT_THRESHOLD mixed_scripts_ok{1};
INT_THRESHOLD dict_mixed_words{1};

// Indexed by `WordSource`, so both must keep the same order; equal neighbours are the first and
// second place of one search.
constexpr std::array<WordKind, kWordSourceCount> kSourceKinds = {
    WordKind::viterbi,    WordKind::viterbi,    WordKind::system_dictionary, WordKind::system_dictionary,
    WordKind::top_choice, WordKind::top_choice, WordKind::top_alpha,         WordKind::all_capitals};

using Readings = std::vector<std::unique_ptr<WORD_CHOICE>>;

bool uses_dictionary() { return recog_context().use_dictionary_words && dict_mgr().active(); }

bool uses_trigrams(bool when_mixed) {
  const RECOG_CONTEXT& context = recog_context();
  return context.use_viterbi_words && (!context.mixed_scripts || when_mixed);
}

// A null reading becomes an empty list, so the code that files readings needn't test for null.
Readings only(std::unique_ptr<WORD_CHOICE> reading) {
  Readings readings;
  if (reading) readings.push_back(std::move(reading));
  return readings;
}

Readings take(SLIST<WORD_CHOICE>& words) {
  Readings readings;
  // Room is made first so that `emplace_back` needn't allocate while a popped word is still a bare
  // pointer.
  readings.reserve(words.size());
  while (WORD_CHOICE* word = words.pop_front()) readings.emplace_back(word);
  return readings;
}

Readings search_machines(const WordLattice& lattice, const StateSearch& search) {
  SLIST<WORD_CHOICE> words;
  run_state_search(lattice, search, words);
  return take(words);
}

Readings search_trigrams(const WordLattice& lattice, TrigramSearch search) {
  search.language = recog_context().primary_language;
  SLIST<WORD_CHOICE> words;
  trigram_word_search(lattice, search, words);
  return take(words);
}

bool is_only_strokes(const WORD_CHOICE& reading) {
  const std::u16string_view text = reading.text;
  return text == u"I" || text == u"1" || text == u"11" || text == u"II" || text == u"111" || text == u"III";
}

// `search` is a copy, so the settings made here don't reach the dictionary search. When the best
// reading of the first pass is just strokes, such as "II", a second pass runs without
// `look_alikes_only`, and its result counts even if it is empty.
Readings find_letters(const WordLattice& lattice, StateSearch search) {
  if (!dict_mgr().active()) return only(run_word_path_search_alpha(lattice));
  search.alphabetic = true;
  search.look_alikes_only = true;
  Readings readings = search_machines(lattice, search);
  if (readings.empty() || !is_only_strokes(*readings.front())) return readings;
  search.look_alikes_only = false;
  return search_machines(lattice, search);
}

Readings find_dictionary_words(const WordLattice& lattice, const StateSearch& search) {
  Readings readings = uses_dictionary() ? search_machines(lattice, search) : Readings();
  for (const auto& reading : readings) reading->flags.set(WordFlag::head);
  return readings;
}

Readings find_by_shapes(const WordLattice& lattice) {
  Readings readings = search_trigrams(lattice, {.shape_weight = topchoice_weight});
  return readings.empty() ? only(build_greedy_word_choice(lattice)) : std::move(readings);
}

Readings find_by_letters(const WordLattice& lattice) {
  return uses_trigrams(mixed_scripts_ok) ? search_trigrams(lattice, {.trigram_weight = viterbi_weight}) : Readings();
}

}  // namespace

SC_WORD build_source_word_choices(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions,
                                  WordLetters letters) {
  word_list_clear(word.words);
  SC_WORD slots{};
  // The search has already run by now, as its result is an argument; a cancelled run ends here
  // before any of it is filed. Readings beyond `places` are deleted with the vector.
  const auto file = [&](WordSource source, int places, Readings readings) {
    end_if_cancelled();
    for (int i = 0; i < places && i < static_cast<int>(readings.size()); ++i) {
      WORD_CHOICE* reading = slots[source + i] = readings[i].release();
      reading->kind = kSourceKinds[source + i];
      reading->rank = i + 1;
      match_brackets(*reading);
      word_list_insert(reading, word.words);
    }
  };
  WordSpan span = span_of(word, region);
  span.letters = letters;
  std::optional<WordLattice> lattice(span);
  const StateSearch search{.font_id = static_cast<int>(word.start->font), .transitions = piece_transitions};
  file(kTopAlpha, 1, find_letters(*lattice, search));
  file(kDictionary1, 2, find_dictionary_words(*lattice, search));
  if (!piece_transitions.empty()) lattice.emplace(span);  // guesses cut the word's groups
  file(kTopChoice1, 2, find_by_shapes(*lattice));
  file(kViterbi1, 2, find_by_letters(*lattice));
  file(kAllCapitals, 1, only(run_word_path_search(*lattice)));
  return slots;
}

SC_WORD split_choices_by_source(const WORD_ARC& word) {
  SC_WORD slots{};
  for (WORD_CHOICE* reading : word.words) {
    for (int slot = 0; slot < kWordSourceCount; ++slot) {
      // True for the second slot of a pair. A dictionary reading of rank 2 fails at slot 2, where
      // this is false, and lands in slot 3.
      const bool second = slot > 0 && kSourceKinds[slot - 1] == kSourceKinds[slot];
      if (reading->kind == kSourceKinds[slot] && second == (reading->rank != 1)) slots[slot] = reading;
    }
  }
  return slots;
}

SC_WORD restore_source_order(WORD_ARC& word) {
  const SC_WORD slots = split_choices_by_source(word);
  // The slots were filled before this, so the readings stay reachable while the list is emptied.
  while (word.words.pop_front()) {
  }
  for (const WordSource source :
       {kTopAlpha, kDictionary1, kDictionary2, kTopChoice1, kTopChoice2, kViterbi1, kViterbi2, kAllCapitals}) {
    if (slots[source]) word_list_insert(slots[source], word.words);
  }
  return slots;
}

// Without a second top choice the answer is 4 or 5. Otherwise the dictionary adds 1 and trigrams
// add 2, so both together give 3.
int word_source_slot(const SC_WORD& readings) {
  if (!readings[kTopChoice2]) return uses_dictionary() ? 5 : 4;
  return uses_dictionary() + 2 * uses_trigrams(dict_mixed_words);
}

}  // namespace tevk
