/*
 * Takes one state of a cheapest-first search and queues the states that can follow it. For each
 * piece that starts at the state's place, the choices run through a copy of the machine, and those
 * that it accepts become new states. `least_rest_costs` works out beforehand what the rest of the
 * word costs at least, and `expand_piece` adds the change in it, so states at different places can
 * be compared. States that hold a guess are handed to `expand_guess` instead, and ordinary ones
 * may put new guesses beside their readings.
 */
#include "engine/recog/search/state_expansion.h"

#include "engine/model/regions/region.h"
#include "engine/recog/search/state_guesses.h"
#include "engine/recog/search/state_log.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kPunctuationCost = 2;
constexpr int kBarCost = 2;

constexpr std::u16string_view kStrokes = u"l1Ii";
constexpr std::u16string_view kRounds = u"0O";

/// What a choice costs by how probable it is.
int class_cost(int score) {
  // Scores are negative, and better the nearer they are to 0: -5000 costs nothing, -30000 costs 2
  // and -300000 costs 10.
  if (score > -10000) return 0;
  if (score > -25000) return 1;
  if (score >= -99999) return 2;
  return score > -300000 ? 3 : 10;
}

bool is_letter(char16_t code) {
  // 0xD7 and 0xF7 are the multiplication and division signs, which lie among the accented letters.
  return (code >= u'A' && code <= u'Z') || (code >= u'a' && code <= u'z') ||
         (code >= 0xC0 && code <= 0x1FF && code != 0xD7 && code != 0xF7);
}

/// A word may go on in the next line.
bool is_soft_line_end(const CHAR_GROUP& group) {
  return group.flags.has(GroupFlag::line_end) && group.space_kind == BreakKind::thin;
}

/// Which choices a state still tries, once it has found one that goes on.
class ChoiceFilter {
 public:
  explicit ChoiceFilter(bool look_alikes_only) : look_alikes_only_(look_alikes_only) {}

  // Only the settled mark is per result. A set of look-alikes, once chosen, holds for all further
  // pieces of the state.
  void start_result() { is_settled_ = false; }
  bool lets_pass(const CHOICE& choice) const {
    return !is_settled_ && (alike_.empty() || alike_.find(choice.codes[0]) != alike_.npos);
  }
  void went_on(const CHOICE& choice) {
    if (!look_alikes_only_ || !alike_.empty()) return;
    if (kStrokes.find(choice.codes[0]) != kStrokes.npos) {
      alike_ = kStrokes;
    } else if (kRounds.find(choice.codes[0]) != kRounds.npos) {
      alike_ = kRounds;
    } else {
      is_settled_ = true;
    }
  }

 private:
  bool look_alikes_only_;
  bool is_settled_ = false;
  std::u16string_view alike_;
};

/// Answers how many punctuation marks the machine has read.
int read_choice(const CHOICE& choice, const CHAR_GROUP& group, PFSM& machine) {
  int punctuation = 0;
  for (char16_t code : choice_codes(choice)) {
    if (code == kEmptyCode) continue;
    if (code == kNoSpaceChoice) {
      // Elsewhere the code stands for no character, and the machine doesn't see it.
      if (!is_soft_line_end(group)) continue;
      code = u'\n';
    }
    machine.take(code);
    // The count is of no use then, as the caller drops the choice.
    if (!machine.is_set()) break;
    // The signs of a number are as common in it as its digits.
    punctuation += !is_letter(code) && !ChrUIsAlNum(code) && machine.get_type() != kNumberPart;
  }
  return punctuation;
}

/// A state one step behind another, which reads nothing yet.
SEG_STATE& make_step(const SEG_STATE& state, SEG_SEARCH& search) {
  // Starts as a copy, so cost, hyphens and the number of guesses carry on. The callers set the
  // choice themselves, and there is no guess to clear because `expand_state` sends such states
  // elsewhere.
  SEG_STATE& next = *search.queue.make(state);
  next.parent = &state;
  ++next.depth;
  next.result = next.last_piece = nullptr;
  next.hint = {};
  next.just_guessed = false;
  return next;
}

/// `next_kinds`: of the codes that can follow.
void expand_piece(const SEG_STATE& state, uint32_t next_kinds, const LatticePiece& piece, ChoiceFilter& filter,
                  SEG_SEARCH& search) {
  const int rest_cost = search.rest_costs[piece.end];
  if (rest_cost >= kNoWay) return;
  const CHAR_GROUP& group = *search.lattice.group(state.position);
  filter.start_result();
  for (const auto& [choice, cost, first_kind] : search.lattice.choices(piece)) {
    // Comparing kinds is cheap and spares copying the machine for choices that can't fit.
    if (!(first_kind & next_kinds) || !filter.lets_pass(*choice)) continue;
    PFSM machine = state.machine;
    const int punctuation = read_choice(*choice, group, machine);
    if (!machine.is_set()) {
      if (search.is_logged) log_rejected(state, choice_codes(*choice));
      continue;
    }
    filter.went_on(*choice);
    SEG_STATE& next = make_step(state, search);
    next.machine = machine;
    next.position = piece.end;
    next.result = piece.result;
    next.choice = choice;
    next.hyphens += choice_codes(*choice) == u"-";
    // If the rest costs 3 here and 1 behind the piece, a choice of cost 2 adds 2 + 1 - 3 = 0, and
    // one of cost 3 adds 1. The rest cost is the least over these same choices, so a step never
    // makes a state cheaper.
    next.cost += class_cost(cost) + kPunctuationCost * punctuation + rest_cost - search.rest_costs[state.position];
    search.queue.put(&next);
  }
}

/// A word may hold bars that aren't in the image.
void expand_bar(const SEG_STATE& state, uint32_t next_kinds, SEG_SEARCH& search) {
  constexpr char16_t kBar = u'|';
  if (!(next_kinds & code_kind(kBar)) || search.lattice.span().region.bar_mode != 1) return;
  // One choice serves all states, which merely point to it.
  static CHOICE bar = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, kBar);
  if (!state.machine.at_end()) return;
  const PFSM machine = state.machine.advance(kBar);
  if (!machine.is_set()) return;
  SEG_STATE& next = make_step(state, search);
  // The position stays the same, since the bar uses up no piece.
  next.machine = machine;
  next.choice = &bar;
  next.cost += kBarCost;
  search.queue.put(&next);
}

}  // namespace

RestCosts least_rest_costs(const WordLattice& lattice) {
  RestCosts costs{};
  // Runs backwards because each place builds on the finished costs behind it; the end itself costs
  // 0. A cost added to `kNoWay` is never less than `kNoWay`, so dead ends spread towards the
  // front. The end needs a place in the array too.
  for (int place = lattice.end() - 1; place >= 0; --place) {
    costs[place] = kNoWay;
    for (const LatticePiece& piece : lattice.pieces_from(place)) {
      for (const LatticeChoice& read : lattice.choices(piece)) {
        if (read.first_kind) costs[place] = std::min(costs[place], class_cost(read.cost) + costs[piece.end]);
      }
    }
  }
  return costs;
}

void put_state(const SEG_STATE& state, SEG_SEARCH& search) { search.queue.put(search.queue.make(state)); }

void expand_state(const SEG_STATE& state, SEG_SEARCH& search) {
  if (state.position == search.lattice.end()) return;
  if (state.guess) {
    expand_guess(state, search);
    return;
  }
  ChoiceFilter filter(search.look_alikes_only);
  // With logging on every kind is let through, so that the machine's refusals show up in the log.
  const uint32_t next_kinds = search.is_logged ? ~0U : state.machine.next_kinds();
  const int made_before = search.queue.made();
  for (const LatticePiece& piece : search.lattice.pieces_from(state.position)) {
    expand_piece(state, next_kinds, piece, filter, search);
    if (search.may_guess && state.guesses_left > 0 && !state.just_guessed) {
      // The number of states made from this one so far makes each further guess dearer.
      put_guesses(state, piece, search.queue.made() - made_before, search);
    }
  }
  expand_bar(state, next_kinds, search);
}

}  // namespace tevk
