/*
 * Reads a lattice as a word by extending paths from left to right, in two ways. The letter
 * searches take a quick look at whether the span can fit at all, then run a LetterSearch with a
 * growing allowance of punctuation marks until one yields a word; at each place the best twenty
 * paths go on. The greedy search keeps a single path for each place and weighs one reading of each
 * piece. In both, a piece's cost counts by its share of the span's perimeter and the highest sum
 * wins.
 */
#include "engine/recog/search/word_paths.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <functional>
#include <memory_resource>
#include <optional>
#include <vector>

#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/choice_selectors.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kMostMarks = 2;

using CharacterTest = bool (*)(char16_t code);

/// A path that has read letters, perhaps between punctuation marks.
struct LetterPath : PathStep {
  // With two marks, two letters and a closing mark, marks runs 1, 2, 0, 0, -1: the first letter
  // sets it back to 0, so that it can count anew behind the letters.
  int letters = 0;
  int marks = 0;  // above 0: before the letters; below 0: behind them
};

using Paths = std::pmr::vector<LetterPath*>;

/// The best of some paths, highest score first; of equal ones those that stand in front.
void select_best_path_nodes(const Paths& paths, Paths& best) {
  constexpr std::size_t kMost = 20;
  best.clear();
  for (LetterPath* path : paths) {
    if (best.size() == kMost) {
      // A full list turns away a path that only equals its last one, so the earlier path stays.
      if (path->score <= best.back()->score) continue;
      best.pop_back();
    }
    best.insert(std::ranges::upper_bound(best, path->score, std::greater(), &LetterPath::score), path);
  }
}

/// Reads a span as letters of one kind, with at most so many marks on either side.
class LetterSearch {
 public:
  LetterSearch(const WordLattice& lattice, CharacterTest is_letter, int most_marks)
      : lattice_(lattice), is_letter_(is_letter), most_marks_(most_marks), paths_(lattice.end() + 1, &memory_) {}

  // Good for one run, as the paths stay in their lists; search_letters makes a new object for each
  // number of marks.
  std::unique_ptr<WORD_CHOICE> run(WordKind kind) {
    paths_[0].push_back(make_path({}));
    for (int place = 0; place < lattice_.end(); ++place) {
      // Pieces only lead forward, so nothing can be added to this place any more and its paths can
      // be ranked for good.
      select_best_path_nodes(paths_[place], selected_);
      if (selected_.empty()) continue;
      for (const LatticePiece& piece : lattice_.pieces_from(place)) read_piece(piece);
    }
    const LetterPath* best = nullptr;
    // Marks alone make no word. Without a path that has letters, best stays null and so does the
    // word.
    for (const LetterPath* path : paths_[lattice_.end()])
      if (path->letters > 0 && (!best || path->score > best->score)) best = path;
    return word_of_path(kind, best);
  }

 private:
  // Steps are never deleted one by one; their memory goes with memory_. Lists hold pointers, so
  // dropping a path from a list leaves it intact for the steps that link back to it.
  LetterPath* make_path(const LetterPath& path) {
    return std::pmr::polymorphic_allocator<>(&memory_).new_object<LetterPath>(path);
  }

  void read_piece(const LatticePiece& piece) {
    Paths& reached = paths_[piece.end];
    // Of the piece's choices, just the first letter and the first mark count, the mark once for
    // each side.
    bool letter_done = false, leading_mark_done = false, trailing_mark_done = false;
    lattice_.for_each_usable_choice(piece, [&](CHOICE& choice, int cost) {
      const char16_t code = choice_code_at(choice, 0);
      const bool is_mark = ChrUIsPunct(code);
      const double gain = lattice_.share(cost, *piece.result);
      const auto add_to = [&](const LetterPath& path, int letters, int marks) {
        return LetterPath{{&path, {piece.result, &choice}, static_cast<float>(gain + path.score)}, letters, marks};
      };

      if (!letter_done && is_letter_(code)) {
        letter_done = true;
        const LetterPath* path = best_selected([](const LetterPath& path) { return path.marks >= 0; });
        if (path) keep_better(reached, add_to(*path, path->letters + 1, 0), is_letter_);
      } else if ((code == u'-' && lattice_.ends_line(piece.end)) || code == kNoSpaceChoice || code == kEmptyCode) {
        // What stands for no character extends each selected path that is still among its letters,
        // and leaves its counts alone, so that letters may follow, as in a word broken at a line's
        // end.
        for (const LetterPath* path : selected_)
          if (path->letters > 0 && path->marks >= 0)
            reached.push_back(make_path(add_to(*path, path->letters, path->marks)));
      } else if (!leading_mark_done && is_mark) {
        leading_mark_done = true;
        const LetterPath* path = best_selected([this](const LetterPath& path) {
          return path.letters == 0 && path.marks >= 0 && path.marks < most_marks_;
        });
        if (path) keep_better(reached, add_to(*path, 0, path->marks + 1), ChrUIsPunct);
      }
      // Not an else: the same mark may stand before the letters of one path and behind those of
      // another.
      if (!trailing_mark_done && is_mark) {
        trailing_mark_done = true;
        for (const LetterPath* path : selected_)
          if (path->letters > 0 && path->marks <= 0 && path->marks > -most_marks_)
            reached.push_back(make_path(add_to(*path, path->letters, path->marks - 1)));
      }
    });
  }

  template <class Test>
  const LetterPath* best_selected(Test test) const {
    // The selected paths are sorted by score, so the first that passes is the best.
    const auto path = std::ranges::find_if(selected_, [&](const LetterPath* path) { return test(*path); });
    return path == selected_.end() ? nullptr : *path;
  }

  /// One path is enough for all that end in the same kind of character.
  void keep_better(Paths& paths, const LetterPath& path, CharacterTest is_alike) {
    // Compares by the last character read. The start, which has no choice, can't turn up here,
    // since no piece leads to place 0. At equal scores the new path replaces the old one.
    const auto rival = std::ranges::find_if(
        paths, [&](const LetterPath* other) { return is_alike(choice_code_at(*other->read.choice, 0)); });
    if (rival != paths.end()) {
      if ((*rival)->score > path.score) return;
      paths.erase(rival);
    }
    paths.push_back(make_path(path));
  }

  const WordLattice& lattice_;
  const CharacterTest is_letter_;
  const int most_marks_;
  std::array<std::byte, 4096> usual_memory_;  // enough for most words
  // Must stand before the lists that draw on it, so that it is made before them and outlives them.
  std::pmr::monotonic_buffer_resource memory_{usual_memory_.data(), usual_memory_.size()};
  std::pmr::vector<Paths> paths_;  // by the place that they have reached
  Paths selected_{&memory_};       // the best that have reached the place in work
};

/// Whether the span can be read as such letters and as what stands for nothing, perhaps with marks: a quick look before
/// the search.
bool may_be_letters(const WordLattice& lattice, CharacterTest is_letter, bool with_marks) {
  std::vector<bool> is_reached(lattice.end() + 1);
  is_reached[0] = true;
  for (int place = 0; place < lattice.end(); ++place) {
    if (!is_reached[place]) continue;
    for (const LatticePiece& piece : lattice.pieces_from(place)) {
      if (is_reached[piece.end]) continue;
      const bool ends_line = lattice.ends_line(piece.end);
      // Looser than the search: verified choices count too, and marks may stand anywhere. So a yes
      // promises no word, but a no rules out every path.
      is_reached[piece.end] = std::ranges::any_of(lattice.choices(piece), [&](const LatticeChoice& read) {
        const char16_t code = choice_code_at(*read.choice, 0);
        return is_letter(code) || code == kNoSpaceChoice || code == kEmptyCode || (ends_line && code == u'-') ||
               (with_marks && ChrUIsPunct(code));
      });
    }
  }
  return is_reached.back();
}

/// Tries with no marks first, then with more and more of them.
std::unique_ptr<WORD_CHOICE> search_letters(const WordLattice& lattice, CharacterTest is_letter, WordKind kind) {
  std::unique_ptr<WORD_CHOICE> word;
  if (lattice.end() == 0 || !may_be_letters(lattice, is_letter, true)) return word;
  // Used as the first number of marks: when only marks can bridge the span, the run with 0 is
  // skipped and 1 comes first. The first word found ends the loop, even if more marks would score
  // higher.
  const bool needs_marks = !may_be_letters(lattice, is_letter, false);
  for (int marks = needs_marks; marks <= kMostMarks && !word; ++marks)
    word = LetterSearch(lattice, is_letter, marks).run(kind);
  return word;
}

bool is_no_character(const CHOICE& choice) {
  const char16_t code = choice_code_at(choice, 0);
  return code == kRejectCode || code == kJoinCode || code == kSplitCode;
}

CHOICE* find_code(const CHAR_RESULT& result, char16_t code) {
  for (CHOICE* choice : result.choices)
    if (choice_code_at(*choice, 0) == code) return choice;
  return nullptr;
}

/// The path takes a space for none where the piece may be read so.
CHOICE* without_space(const CHAR_RESULT& result, CHOICE* choice) {
  if (choice_code_at(*choice, 0) != kSpaceChoice) return choice;
  CHOICE* const no_space = find_code(result, kNoSpaceChoice);
  return no_space ? no_space : choice;
}

}  // namespace

std::unique_ptr<WORD_CHOICE> run_word_path_search(const WordLattice& lattice) {
  return search_letters(lattice, ChrUIsUpper, WordKind::all_capitals);
}

std::unique_ptr<WORD_CHOICE> run_word_path_search_alpha(const WordLattice& lattice) {
  return search_letters(lattice, ChrUIsAlpha, WordKind::top_alpha);
}

std::unique_ptr<WORD_CHOICE> build_greedy_word_choice(const WordLattice& lattice) {
  // Sized once and never grown, because steps point at one another inside it. A step is final
  // before others link to it, as pieces only lead forward.
  std::vector<std::optional<PathStep>> best(lattice.end() + 1);
  best[0].emplace();
  for (int place = 0; place < lattice.end(); ++place) {
    if (!best[place]) continue;
    for (const auto& [result, end, first_choice, choice_count] : lattice.pieces_from(place)) {
      // A word only goes on in the next line after a hyphen.
      const bool before_line_end = end < lattice.end() && lattice.ends_line(end);
      CHOICE* const hyphen = before_line_end ? find_code(*result, u'-') : nullptr;
      CHOICE* const first = first_real_choice_of_source(result->choices, CHOICE_SOURCE::UNKNOWN);
      if (!first || (before_line_end && !hyphen)) continue;

      const CHOICE& judged = hyphen ? *hyphen : *first;
      double gain = lattice.share(choice_word_cost(judged, *result), *result);
      if (is_no_character(judged)) gain += lattice.share(kNoCost, *result);
      const auto score = static_cast<float>(gain + best[place]->score);
      // Of equal scores the later piece wins.
      if (best[end] && score < best[end]->score) continue;
      // The hyphen sets the score even when it is unscored itself, but then the word takes the
      // first choice.
      CHOICE* const taken = hyphen && hyphen->flags.has(ChoiceFlag::scored) ? hyphen : first;
      best[end] = {&*best[place], {result, without_space(*result, taken)}, score};
    }
  }
  // Empty when no chain of pieces leads through to the end.
  return best.back() ? word_of_path(WordKind::top_choice, &*best.back()) : nullptr;
}

}  // namespace tevk
