/*
 * These are steps of a loop that improves a word until it is done. A step grades the entries of
 * the top reading, which leaves marks on the doubtful ones, and then repairs or refills what is
 * marked. Old marks are therefore cleared before each grading. The watch functions return -1 once
 * the word is declared done, 0 when nothing was repaired, and otherwise the number of repairs.
 * They also leave the phase in the word's state.
 */
#include "engine/recog/words/word_actions.h"

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/pieces/chopper_dispatch.h"
#include "engine/recog/words/ambiguity_search.h"
#include "engine/recog/words/string_spelling.h"
#include "engine/recog/words/word_done.h"
#include "engine/recog/words/word_grades.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_repairs.h"

namespace tevk {
namespace {

constexpr int kLeastLevelToRerank = 3;
// With a mean width of 21 the least width is 10, as the fraction is cut off.
constexpr double kLeastPieceWidth = 0.5;  // of the region's mean character width

int next_stamp(const WORD_ARC& word, const POLY_REGN& region) {
  return wordgraph_arc_max_node_stamp(word, region.graph_nodes) + 1;
}

/// Repairs the marked characters of the top reading.
int repair(WORD_ARC& word, POLY_REGN& region, int stamp) {
  const int repairs = repair_marked_entries(word, *word.words.front(), stamp, region);
  // The word gets the new stamp only if something was repaired.
  if (repairs > 0) wordgraph_arc_set_node_stamp(word, stamp, region.graph_nodes);
  return repairs;
}

int mark_junk_alone(WORD_ARC& word) {
  // Takes away the marks of the grading, so that a repair that follows works on junk only.
  clear_entry_marks(*word.words.front());
  return mark_junk_entries(word, *word.words.front());
}

bool other_source_agrees(const WORD_ENTRY& entry) {
  for (const CHOICE* choice : entry.result->choices) {
    if (choice != entry.choice && choice->source != entry.choice->source && choice_equal(*choice, *entry.choice)) {
      return true;
    }
  }
  return false;
}

/// Cuts the character until its pieces read as the codes that were guessed for it.
bool can_be_cut_into(const WORD_ENTRY& entry, const PieceJob& job) {
  const WordSpan span = span_of(*entry.result, job.region);
  const auto min_width = static_cast<int>(kLeastPieceWidth * job.region.char_width);
  // For an 'm' with the guess "rn", this goes on until the pieces read as 'r' and 'n'. The guess
  // itself cannot end it, as choices from AMBI or WILDCARD are never graded exact.
  while (enumerate_choice_combinations(span, choice_codes(*entry.choice)) != SpellingGrade::exact) {
    if (dispatch_chopper(*entry.result, job, min_width) == 0) return false;
  }
  return true;
}

/// Marks the guesses of a reading that the image bears out; whether there were any.
bool verify_guesses(const WORD_CHOICE& reading, const PieceJob& job) {
  bool verified = false;
  for (const WORD_ENTRY& entry : reading.entries) {
    const CHOICE& choice = *entry.choice;
    const bool is_guess = choice.source == CHOICE_SOURCE::AMBI || choice.source == CHOICE_SOURCE::WILDCARD;
    if (!is_guess || choice.flags.has(ChoiceFlag::verified) || entry.result->retired) continue;
    // A guess of one code needs another source, since there is nothing to cut it into. Cutting is
    // tried only if no source agrees.
    if (other_source_agrees(entry) || (choice.code_count > 1 && can_be_cut_into(entry, job))) {
      entry.choice->flags.set(ChoiceFlag::verified);
      verified = true;
    }
  }
  return verified;
}

}  // namespace

int rerank_with_ambiguities(WORD_ARC& word, POLY_REGN& region) {
  if (const WORD_CHOICE* top = word.words.front()) ambisrch_word(region, *top);
  // Set even if there was no reading to search from, so that watch_verify_unique does not start
  // the search again.
  word.flags.set(ArcFlag::ambiguities_searched);
  return rerank_word(word, region, RatingMode::in_word_loop);
}

// The word must have a reading.
int watch_improve_topchoice(WORD_ARC& word, POLY_REGN& region) {
  const WORD_CHOICE& top = *word.words.front();
  clear_entry_marks(top);
  const int bad = grade_word_entries(word, top);
  if (bad < 0) {
    Declare_word_done(word, region, 0);
    return -1;
  }
  if (bad == 0) {
    word.state.phase = kNothingToRepair;
    return 0;
  }
  const int stamp = next_stamp(word, region);
  word.state.phase = kRepairing;
  // The first two repeats work on all that the grading marked. After that, or if nothing could be
  // repaired, only junk is tried.
  if (word.state.repeats < 2) {
    if (const int repairs = repair(word, region, stamp); repairs > 0) return repairs;
  }
  // Can use the same stamp, as it is reached only if nothing was repaired with it.
  return mark_junk_alone(word) == 0 ? 0 : repair(word, region, stamp);
}

int watch_verify_unique(WORD_ARC& word, POLY_REGN& region, int dictionary_count) {
  if (dictionary_count == 0 && watch_use_ambigs && !word.flags.has(ArcFlag::ambiguities_searched)) {
    rerank_with_ambiguities(word, region);
  }
  // Fetched after the search for ambiguities, which may have changed the readings.
  const WORD_CHOICE* top = word.words.front();
  if (!top) return 0;
  clear_entry_marks(*top);
  int bad = grade_word_entries(word, *top) + mark_junk_entries(word, *top);
  if (bad > 0) {
    const int stamp = next_stamp(word, region);
    word.state.phase = kRepairing;
    // A closer check may bring the count down to zero or below. The word then goes on to the tests
    // behind this block, which set the phase anew or declare it done.
    bad = verify_entry_grades(word, *top);
    if (bad > 0) return std::max(0, repair(word, region, stamp));
  }
  if (bad < 0) {
    Declare_word_done(word, region, 1);
    return -1;
  }
  word.state.phase = kNothingToRepair;
  return 0;
}

int watch_rerank_word(WORD_ARC& word, POLY_REGN& region) {
  if (word.state.level < kLeastLevelToRerank) {
    word.state.phase = kNothingToRepair;
    return 0;
  }
  // The stamp is taken before any cut, so that all cuts of this call share it.
  const PieceJob job{region, static_cast<int>(word.start->font), next_stamp(word, region)};
  bool verified = false;
  for (const WORD_CHOICE* reading : word.words) {
    // Besides the top reading, only those of a kind up to system_dictionary are worth cutting
    // characters for.
    const bool is_candidate = reading == word.words.front() || reading->kind <= WordKind::system_dictionary;
    if (is_candidate && verify_guesses(*reading, job)) verified = true;
  }
  if (verified) {
    wordgraph_arc_set_node_stamp(word, job.stamp, region.graph_nodes);
    prune_line_words(word, region);
    rerank_word(word, region, RatingMode::in_word_loop);
  }
  // Any count but 0 keeps the search for ambiguities from being started here.
  return watch_verify_unique(word, region, 2);
}

int watch_try_wildcards(WORD_ARC& word, POLY_REGN& region) {
  const auto fill_in = [&] {
    // The first reading is fetched on each call, since the ranking before may have replaced it.
    add_wildcard_choices(*word.words.front(), region);
    return rerank_word(word, region, RatingMode::in_word_loop) > 0;
  };
  clear_entry_marks(*word.words.front());
  const int bad = grade_word_entries(word, *word.words.front());
  if (bad < 0) {
    Declare_word_done(word, region, 1);
    return -1;
  }
  if (bad == 0 || !fill_in()) {
    // The second try fills in junk only. A ranking that failed may have left no readings, so this
    // is tested before the first one is used.
    if (word.words.empty() || mark_junk_alone(word) == 0 || !fill_in()) return 0;
  }
  // Set before the call, because watch_rerank_word gives up at once on low levels.
  word.state.level = kLastLevel - 1;
  return watch_rerank_word(word, region);
}

}  // namespace tevk
