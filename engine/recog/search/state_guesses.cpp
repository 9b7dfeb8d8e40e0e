/*
 * Lets the search read pieces as characters that the machine expects, at a high cost.
 * `put_guesses` merely queues a priced state for each transition, and the work of `expand_guess`
 * waits until the queue hands that state out. Then the piece is either dropped or given hints:
 * `GuessExpansion` collects what the classifiers see behind the guessed pieces, spells out what
 * the machine would take, and lays each spelling that can go on over the pieces.
 */
#include "engine/recog/search/state_guesses.h"

#include <cstdlib>

#include "engine/model/regions/region.h"
#include "engine/recog/search/state_log.h"

namespace tevk {
namespace {

// What a guess costs
constexpr int kGuessCost = 24;
constexpr int kPieceCost = 1;
constexpr int kCharacterCost = 8;
constexpr int kOneForOneCost = 32;
constexpr int kRemainingGroupCost = 16;  // for each group of the word behind it
constexpr int kSiblingCost = 4;

// A piece without a character is dirt: so much of its outline costs nothing, four times as much is too large.
constexpr int kFreePerimeter = 10;
constexpr int kLargestPerimeter = 4 * kFreePerimeter;

// How wide a guess may be: of the height of an x, and in pixels between two characters.
constexpr float kCharacterWidth = 1.86F;
constexpr float kCharacterGap = 0.8F;

constexpr int kBranchLimit = 24;  // results that are looked at for what may follow

int guess_cost(const PieceTransition& transition, const CHAR_RESULT& result) {
  const auto [pieces, characters] = transition;
  // Two pieces as one character cost 24 + 2 + 8 = 34, and one as one costs 24 + 1 + 8 + 32 = 65.
  // Dropping a piece with a perimeter of 15 costs 24 + 1 + 5 = 30.
  int cost = kGuessCost + kPieceCost * pieces + kCharacterCost * characters;
  if (pieces == 1 && characters == 1) cost += kOneForOneCost;
  if (characters == 0) cost += std::max(0, result.perimeter - kFreePerimeter);
  return cost;
}

/// What the classifiers say of the place behind a guess.
struct Continuation {
  std::u16string codes;  // each once
  bool may_end = false;

  void add(char16_t code) {
    if (codes.find(code) == codes.npos) codes += code;
  }
  bool goes_on(const PFSM& machine) const {
    if (may_end && machine.at_end()) return true;
    const uint32_t next_kinds = machine.next_kinds();
    // The kinds are compared first, so the machine is asked only about codes that have a chance.
    return std::ranges::any_of(
        codes, [&](char16_t code) { return (code_kind(code) & next_kinds) && machine.would_accept(code); });
  }
};

// Steps over `pieces` pieces and collects the first codes of the choices found there. The limit is
// passed by value: each call counts down its own copy, so branches don't use up each other's
// share.
void find_continuation(const WordLattice& lattice, int place, int pieces, int limit, Continuation& found) {
  if (place == lattice.end()) {
    // If the word ends before all pieces were stepped over, this way adds nothing.
    if (pieces == 0) found.may_end = true;
    return;
  }
  for (const LatticePiece& piece : lattice.pieces_from(place)) {
    if (limit < 1) return;
    if (pieces > 0) {
      find_continuation(lattice, piece.end, pieces - 1, limit, found);
    } else {
      for (const LatticeChoice& read : lattice.choices(piece))
        if (is_searched(*read.choice)) found.add(read.choice->codes[0]);
    }
    --limit;
  }
}

/// Characters that the machine expects at a place.
struct Hint {
  std::array<char16_t, kMaxHintCodes> codes{};
  int count = 0;
  PFSM machine;

  std::u16string_view text() const { return {codes.data(), static_cast<std::size_t>(count)}; }
};

/// Whether a character is read so anyway.
bool is_read_as(std::span<const LatticeChoice> choices, char16_t code, std::u16string_view text) {
  // Guessing what the classifiers offer already would only repeat a cheaper state.
  return std::ranges::any_of(choices, [&](const LatticeChoice& read) {
    const std::u16string_view codes = choice_codes(*read.choice);
    return is_searched(*read.choice) && (codes == text || codes == std::u16string_view(&code, 1));
  });
}

class GuessExpansion {
 public:
  GuessExpansion(const SEG_STATE& guess, SEG_SEARCH& search)
      : guess_(guess), search_(search), lattice_(search.lattice) {}

  void drop_piece() {
    if (lattice_.ends_line(guess_.position)) return;
    // Without a hint no character is read, and the machine stays where it was.
    put({}, *guess_.guess, nullptr);
  }
  void read_hints() {
    // Has to come before the hints, each of which is checked against it at its full length.
    find_continuation(lattice_, guess_.position, guess_.guess_pieces, kBranchLimit, continuation_);
    if (search_.is_logged) log_state("hints for ", guess_);
    read_hints_behind({.machine = guess_.machine});
    if (search_.is_logged) log_search_step("end of hints");
  }

 private:
  void read_hints_behind(const Hint& hint) {
    if (hint.count == guess_.guess_characters) {
      // A hint that neither ends the word nor fits a code seen behind it is given up before any
      // pieces are tried.
      if (continuation_.goes_on(hint.machine)) read_pieces(hint, *guess_.guess, 1);
      return;
    }
    if (search_.is_logged) log_hint(hint.machine);
    for (const char16_t code : hint.machine.hint()) {
      Hint longer = hint;
      longer.machine = hint.machine.advance(code);
      longer.codes[longer.count++] = code;
      // A code that the machine refuses closes this branch with all longer hints.
      if (longer.machine.is_set()) read_hints_behind(longer);
    }
  }

  /// Reads the hint over this piece and those behind it.
  void read_pieces(const Hint& hint, const LatticePiece& piece, int number) {
    if (piece.result->first_group->flags.has(GroupFlag::line_end)) return;
    const bool is_last = number == guess_.guess_pieces;
    // For the hint "rn" over two pieces, this gives up if the first piece has a choice "r" or
    // "rn", and the next line if the last one has "n" or "rn".
    if (number == 1 && is_read_as(lattice_.choices(piece), hint.codes[0], hint.text())) return;
    if (number > 1 && is_last && is_read_as(lattice_.choices(piece), hint.codes[hint.count - 1], hint.text())) return;
    if (is_last) {
      if (fits(hint, *piece.result)) put(hint, piece, piece.result);
      return;
    }
    if (piece.end == lattice_.end()) return;
    for (const LatticePiece& next : lattice_.pieces_from(piece.end)) read_pieces(hint, next, number + 1);
  }

  bool fits(const Hint& hint, const CHAR_RESULT& last) const {
    const LineRows& rows = guess_.guess->result->first_group->rows;
    const auto height = static_cast<float>(rows.base - rows.mean);
    const auto characters = static_cast<float>(hint.count);
    const int width = last.box.right - guess_.guess->result->box.left;
    // With a height of 20, one character may be 1.86 * 20 = 37.2 wide, and two may be 74.4 + 0.8 =
    // 75.2, measured from the left of the first piece to the right of the last.
    return static_cast<float>(width) <= kCharacterWidth * characters * height + kCharacterGap * (characters - 1);
  }

  void put(const Hint& hint, const LatticePiece& last, CHAR_RESULT* last_piece) {
    // The cost is taken over unchanged, because `put_guesses` has charged for the guess. The
    // fields of the guess itself fall back to their defaults, so the new state is expanded in the
    // ordinary way. It keeps a pointer to the guess as its parent, which therefore has to be a
    // state of the queue.
    SEG_STATE next{.parent = &guess_,
                   .position = last.end,
                   .cost = guess_.cost,
                   .depth = guess_.depth + 1,
                   .hyphens = guess_.hyphens,
                   .machine = hint.count > 0 ? hint.machine : guess_.machine,
                   .result = guess_.guess->result,
                   .last_piece = last_piece,
                   .hint = hint.codes,
                   .guesses = guess_.guesses,
                   .guesses_left = guess_.guesses_left,
                   .just_guessed = true};
    put_state(next, search_);
  }

  const SEG_STATE& guess_;
  SEG_SEARCH& search_;
  const WordLattice& lattice_;
  Continuation continuation_;
};

}  // namespace

void put_guesses(const SEG_STATE& state, const LatticePiece& piece, int siblings, SEG_SEARCH& search) {
  const CHAR_RESULT& result = *piece.result;
  // Guesses cost more the earlier they come: at position 3 of 8 this adds 16 * 5 = 80.
  const int place_cost = kRemainingGroupCost * (search.lattice.end() - state.position);
  for (const PieceTransition& transition : search.transitions) {
    if (transition.characters == 0 && result.perimeter > kLargestPerimeter) continue;
    // The copy keeps the state's parent, result and choice and so takes its place in the chain of
    // parents. That is why the depth doesn't grow until the guess is carried out.
    SEG_STATE guess = state;
    // Among the guesses of one call, each pays 4 more than the one before, on top of the states
    // that were made earlier.
    guess.cost += guess_cost(transition, result) + place_cost + kSiblingCost * siblings++;
    ++guess.guesses;
    --guess.guesses_left;
    // Points into the lattice, whose pieces must stay where they are while the state waits.
    guess.guess = &piece;
    guess.guess_pieces = transition.pieces;
    guess.guess_characters = transition.characters;
    put_state(guess, search);
  }
}

void expand_guess(const SEG_STATE& guess, SEG_SEARCH& search) {
  GuessExpansion expansion(guess, search);
  if (guess.guess_characters == 0) {
    expansion.drop_piece();
  } else {
    expansion.read_hints();
  }
}

}  // namespace tevk
