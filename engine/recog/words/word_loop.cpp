#include "engine/recog/words/word_loop.h"

#include <algorithm>
#include <array>

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/words/ambiguity_search.h"
#include "engine/recog/words/word_actions.h"
#include "engine/recog/words/word_grades.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_repairs.h"
#include "engine/run/stopwatch.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

INT_THRESHOLD watch_verify_max_length{7};
INT_THRESHOLD watch_keep_unmatched{0};

constexpr int kMaxPasses = 100;
constexpr int kMaxRepeats = 3;

/// What a word must score to be done, by failed level: more cuts would only bring rivals. At first one that is right in
/// nineteen of twenty cases is left alone, and later, when there is little left to try, one in six cases of seven.
constexpr std::array kGoodScores = {-1825, -1825, -6000};
/// Long words of a dictionary hardly ever come out of misread letters: repairs break more of them than they mend.
constexpr int kLongWord = 5;  // letters
constexpr int kGoodScoreOfLongWord = -20000;
constexpr int kGoodScoreOfLongerWord = -50000;

int least_good_score(const WORD_ARC& word) {
  const auto letters = std::ranges::count_if(word.words.front()->text, ChrUIsAlpha);
  if (letters >= kLongWord && has_dictionary_reading_on_top(word)) {
    return letters == kLongWord ? kGoodScoreOfLongWord : kGoodScoreOfLongerWord;
  }
  return kGoodScores[std::min<std::size_t>(word.state.level, kGoodScores.size() - 1)];
}

bool is_good_enough(const WORD_ARC& word) {
  if (word.words.empty() || word.words.front()->pri <= least_good_score(word)) return false;
  // Dictionaries have words without their full stops too: those are cut off first.
  const bool is_repaired = word.state.phase == kRepairing || word.state.level >= kLastLevel - 1;
  return is_repaired || !is_cut_doubtful(*word.words.front());
}

int rerank(WORD_ARC& word, POLY_REGN& region) { return rerank_word(word, region, RatingMode::in_word_loop); }

/// Searches the whole word for misreadings before its one dictionary reading is believed.
WordAction action_for_unique_reading(WORD_ARC& word, WordAction current, POLY_REGN& region) {
  if (!has_dictionary_reading_on_top(word)) return kRerank;
  if (current > kImproveTop) return kVerify;
  ambisrch_line(span_of(word, region));
  word.flags.set(ArcFlag::ambiguities_searched);
  const int count = rerank(word, region);
  if (count != 1 || !has_dictionary_reading_on_top(word)) return kRerank;
  const WORD_CHOICE& top = *word.words.front();
  const bool is_long = static_cast<int>(top.text.size()) > watch_verify_max_length;
  return is_long && !is_cut_doubtful(top) ? kDeclareDone : kVerify;
}

WordAction next_word_action(WORD_ARC& word, POLY_REGN& region) {
  auto current = static_cast<WordAction>(word.state.action);
  if (current == kDeclareDone) return kDeclareDone;
  int count = word.dictionary_count;
  if (count == 0 && current == kImproveTop) {
    if (word.state.phase == kNothingToRepair) {
      if (watch_use_ambigs) count = rerank_with_ambiguities(word, region);
    } else if (add_word_confusables(word, region)) {
      count = rerank(word, region);
    }
    if (count > 0) current = kRerank;
  }
  WordAction action = word.state.level >= kLastLevel ? kTryWildcards : kImproveTop;
  if (count == 1) action = action_for_unique_reading(word, current, region);
  if (count > 1) action = kRerank;
  if (action != word.state.action) {
    word.state.action = action;
    word.state.phase = kUnjudged;
    word.state.repeats = 0;
  }
  return action;
}

/// Below 0: the word is done; 0: the action is of no more use.
int run_action(WordAction action, WORD_ARC& word, POLY_REGN& region) {
  int changes = 0;
  switch (action) {
    case kImproveTop:
      changes = watch_improve_topchoice(word, region);
      if (changes > 0 && word.state.repeats >= kMaxRepeats && word.state.level >= kLastLevel - 1) {
        return rerank(word, region) > 0 ? changes : 0;
      }
      break;
    case kRerank:
      changes = watch_rerank_word(word, region);
      break;
    case kVerify:
      changes = watch_verify_unique(word, region, word.dictionary_count);
      break;
    case kTryWildcards:
      changes = watch_try_wildcards(word, region);
      break;
    case kDeclareDone:
      return Declare_word_done(word, region, word.dictionary_count) ? -1 : 0;
    case kNoAction:
      return 0;
  }
  return changes > 0 && word.state.repeats >= kMaxRepeats ? 0 : changes;
}

/// The next turn looks at another way to group the text into words.
void try_next_arc(WORD_GRAPH_NODE& node) { node.outgoing.append_at_end(node.outgoing.pop_front()); }

void raise_level(WORD_ARC& word) {
  ++word.state.level;
  word.state.repeats = 0;
  const bool is_kept = word.state.action == kImproveTop && word.dictionary_count <= 0 && watch_keep_unmatched;
  // The last round mends next to nothing, and the one before it no words that no dictionary knows, once they were cut
  // and joined in vain.
  const bool may_be_mended = word.dictionary_count > 0 || word.state.phase == kNothingToRepair;
  const int last_level = may_be_mended ? kLastLevel - 1 : kLastLevel - 2;
  if (word.state.level >= last_level && !is_kept) word.state.phase = kGivenUp;
}

/// One pass over the word; whether another one may help at once.
bool watch_analyse_word(WORD_ARC& word, POLY_REGN& region) {
  if (word.words.empty()) {
    try_next_arc(*word.start);
    return false;
  }
  const int progress = word.words.front()->score;
  const auto before = static_cast<WordAction>(word.state.action);
  if (before == kNoAction && join_narrow_pairs(word, *word.words.front(), region) > 0) return true;

  WordAction action = next_word_action(word, region);
  const bool stagnates = action == before && !word.words.empty() && word.words.front()->score == progress;
  if (stagnates && word.state.repeats > 0) action = kNoAction;
  if (stagnates && action == kImproveTop) action = kVerify;

  const int changes = word.words.empty() ? 0 : run_action(action, word, region);
  if (changes > 0) ++word.state.repeats;
  if (changes == 0) raise_level(word);
  return changes > 0;
}

/// Whether so many ways to cut the word into letters were tried that another one will hardly be better.
bool is_cut_up(const WORD_ARC& word, const POLY_REGN& region) {
  constexpr std::size_t kMostCells = 7;  // for each letter
  if (word.words.empty()) return false;
  std::size_t cells = 0;
  for (const CHAR_GROUP* group : word_groups(word, region)) cells += group->starting_results.size();
  return cells > kMostCells * word.words.front()->text.size();
}

}  // namespace

void Recognize_word(WORD_ARC& word, POLY_REGN& region, bool first_phase) {
  const Stopwatch watch;
  for (int pass = 0; pass < kMaxPasses && word.state.phase != kGivenUp; ++pass) {
    const bool go_on = watch_analyse_word(word, region);
    if (pass == 0) (first_phase ? refresh_word_adaptive_votes : rescore_word_results)(word, region);
    rerank(word, region);
    // Further cuts would only bring rivals.
    if (!go_on || is_good_enough(word)) break;
  }
  if (is_good_enough(word)) {
    Declare_word_done(word, region, word.dictionary_count);
  } else if (is_cut_up(word, region)) {
    word.state.phase = kGivenUp;
  }

  for (WORD_GRAPH_NODE* node = word.start; node && node != word.target; node = region.graph_nodes.next_of(node)) {
    wordgraph_node_reindex(*node, region);
  }
  word.ticks += watch.microseconds();
}

}  // namespace tevk
