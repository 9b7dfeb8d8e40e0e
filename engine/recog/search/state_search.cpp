/*
 * Searches a word's lattice for ways that a dictionary or number machine accepts from start to
 * end. run_state_search() picks the guesses that suit the region, puts the start states into the
 * queue and lets collect_solutions() take states out, expanding those that aren't solutions yet.
 * The flag `may_guess` in SEG_SEARCH steers all of this: it is cleared once a way without guesses
 * is found. Only after the search are the solutions made into words and sorted into the caller's
 * list.
 */
#include "engine/recog/search/state_search.h"

#include <vector>

#include "engine/model/regions/region.h"
#include "engine/recog/search/state_expansion.h"
#include "engine/recog/search/state_log.h"
#include "engine/recog/search/state_readings.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

// From this many states on, none is expanded any more, but those still in the queue are taken out
// and tested, so a solution among them is found.
constexpr int kMaxStates = 512;
constexpr int kMaxHyphens = 10;
constexpr std::size_t kMaxSolutions = 8;
constexpr std::size_t kSolutionsAtAnyCost = 2;
constexpr int kNumberCost = 2;  // beside words of a dictionary

// Text whose characters touch or fall apart more often than this is only read by fewer or by more characters.
constexpr float kPoorTextRate = 0.06F;

/// The ways to guess that make sense for a region's text.
std::vector<PieceTransition> useful_transitions(PieceTransitions told, const POLY_REGN& region) {
  std::vector<PieceTransition> transitions(told.begin(), told.end());
  const bool falls_apart = region.join_rate > kPoorTextRate;
  const bool touches = region.split_rate > kPoorTextRate;
  std::erase_if(transitions, [&](const PieceTransition& transition) {
    // Written as pieces:characters, text that only falls apart keeps 1:0, 1:1, 2:1 and 3:1; text
    // that only touches keeps 1:1, 1:2 and 1:3, as far as hints may be that long. With both or
    // neither, 1:0, 1:1, 1:2 and 2:1 are left.
    const auto [pieces, characters] = transition;
    if (pieces < 1 || characters > kMaxHintCodes || (pieces > 1 && characters == 0)) return true;
    if (falls_apart && !touches) return pieces < characters || characters > 1;
    if (touches && !falls_apart) return pieces > characters || characters < 1;
    return pieces > 2 || characters > 2 || pieces + characters > 3;
  });
  return transitions;
}

void put_start(const PFSM& machine, int cost, int guesses, SEG_SEARCH& search) {
  if (!machine.is_set()) return;
  put_state({.cost = cost, .machine = machine, .guesses_left = guesses}, search);
}

bool passes(const SEG_STATE& last, PFSM_BASE_TYPE type) {
  const SEG_STATE* state = &last;
  while (state->depth > 0 && state->machine.get_type() != type) state = state->parent;
  return state->depth > 0;
}

bool is_solution(const SEG_STATE& state, const SEG_SEARCH& search) {
  // Fewer than half of the steps may be guessed: one guess in three steps passes (2 < 3), one in
  // two doesn't (2 < 2). A number may have its unit before or behind it, not both.
  return state.position == search.lattice.end() && state.machine.at_end() && (state.guesses == 0 || search.may_guess) &&
         2 * state.guesses < state.depth && !(passes(state, kUnitBefore) && passes(state, kUnitBehind));
}

const SEG_STATE* next_solution(SEG_SEARCH& search) {
  while (const SEG_STATE* state = search.queue.take()) {
    if (search.is_logged) {
      log_state("", *state);
      log_queue(search.queue);
    }
    // Guesses that were queued before the first way without any are dropped here.
    if (state->guess && !search.may_guess) continue;
    if (is_solution(*state, search)) return state;
    if (search.queue.made() < kMaxStates && state->hyphens < kMaxHyphens) expand_state(*state, search);
  }
  return nullptr;
}

/// A word without guesses makes those with guesses worthless.
std::vector<const SEG_STATE*> collect_solutions(SEG_SEARCH& search) {
  std::vector<const SEG_STATE*> solutions;
  while (solutions.size() < kMaxSolutions) {
    // Once there are two solutions without guesses, more are taken only up to the cost that the
    // queue has reached; a third must not be dearer.
    if (solutions.size() >= kSolutionsAtAnyCost && !search.may_guess) search.queue.set_cost_limit(search.queue.cost());
    const SEG_STATE* solution = next_solution(search);
    if (!solution) break;
    // This happens at most once, as the flag is cleared with the list. From then on is_solution()
    // turns down every way with a guess.
    if (solution->guesses == 0 && search.may_guess) {
      solutions.clear();
      search.may_guess = false;
    }
    if (search.is_logged) log_state("solution ", *solution);
    solutions.push_back(solution);
  }
  return solutions;
}

/// Better characters first, then fewer steps away from them; each text once.
void insert_reading(std::unique_ptr<WORD_CHOICE> reading, SLIST<WORD_CHOICE>& words) {
  SLIST_ITERATOR<WORD_CHOICE> place(words);
  const WORD_CHOICE* at = place.begin();
  while (at && (at->score > reading->score || (at->score == reading->score && at->n < reading->n))) at = place.next();
  // A copy, because release() below empties `reading` while the text is still needed for
  // comparing.
  const std::u16string text = reading->text;
  place.insert(reading.release());
  bool seen = false;
  // Going from the best word on, the second with the same text is deleted, be it the new one or an
  // older one. With "cat" 90 and "car" 80 in the list, a new "car" of 85 stays and the one of 80
  // goes.
  for (const WORD_CHOICE* word = place.begin(); word;) {
    const bool is_same = word->text == text;
    if (is_same && seen) {
      delete place.remove();
      return;
    }
    seen = seen || is_same;
    word = place.next();
  }
}

}  // namespace

int run_state_search(const WordLattice& lattice, const StateSearch& settings, SLIST<WORD_CHOICE>& words) {
  if (lattice.end() >= kMaxGroups) return 0;
  const WordSpan& span = lattice.span();
  StateQueue queue;
  SEG_SEARCH search{.lattice = lattice,
                    .queue = queue,
                    .look_alikes_only = settings.look_alikes_only,
                    .transitions = useful_transitions(settings.transitions, span.region)};
  search.may_guess = !search.transitions.empty();
  // The costs of the rest are worked out only for a search without guesses. No way from place 0
  // then means that no state needs to be made.
  if (!search.may_guess) search.rest_costs = least_rest_costs(lattice);
  if (search.rest_costs[0] >= kNoWay) return 0;
  if (settings.alphabetic) {
    put_start(dict_mgr().get_alpha_machine(), 0, 0, search);
    put_start(dict_mgr().get_number_machine(), 0, 0, search);
  } else {
    // Only the dictionary's start has a guess to spend; numbers start dearer, so that a word of
    // equal cost comes before them.
    put_start(dict_mgr().get_dict_machine(), 0, 1, search);
    put_start(dict_mgr().get_number_machine(), kNumberCost, 0, search);
  }
  search.is_logged = is_search_logged(span);
  if (search.is_logged) log_search_step("solutions");
  const std::vector<const SEG_STATE*> solutions = collect_solutions(search);
  if (search.is_logged) log_search_step("end of solutions");
  for (const SEG_STATE* solution : solutions) {
    if (auto reading = reading_of_state(*solution, span, settings.font_id)) insert_reading(std::move(reading), words);
  }
  // Counts the ways found, also those whose reading failed or whose text was in the list already.
  return static_cast<int>(solutions.size());
}

}  // namespace tevk
