#pragma once
// The ways to read a run of groups as characters: places between groups, and results that lead from one to another.
#include <memory>
#include <span>
#include <vector>

#include "engine/model/words/word.h"
#include "engine/recog/search/word_span.h"

namespace tevk {

/// What a piece may be read as, with its cost in the word.
struct LatticeChoice {
  CHOICE* choice;
  int cost;
  uint32_t first_kind;  // of its first code; 0 where searches for words pass the choice over
};

/// A character that may be read from its place up to another.
struct LatticePiece {
  CHAR_RESULT* result;
  int end;
  int first_choice;
  int choice_count;
};

/// Good until groups are cut, or choices come and go.
class WordLattice {
 public:
  /// Searches take a span as well.
  WordLattice(const WordSpan& span);

  const WordSpan& span() const { return span_; }
  /// The place behind the last group; 0 for an empty span.
  int end() const { return static_cast<int>(groups_.size()) - 1; }
  /// The group behind a place; null where the region ends.
  const CHAR_GROUP* group(int place) const { return groups_[place]; }
  /// The group behind the place stands for the end of a text line.
  bool ends_line(int place) const { return groups_[place] && groups_[place]->flags.has(GroupFlag::line_end); }
  /// In the order of the group's results.
  std::span<const LatticePiece> pieces_from(int place) const {
    return std::span(pieces_).subspan(first_piece_[place], first_piece_[place + 1] - first_piece_[place]);
  }
  /// The combined ones, which stand in front of the classifiers' own; each text once.
  std::span<const LatticeChoice> choices(const LatticePiece& piece) const {
    return std::span(choices_).subspan(piece.first_choice, piece.choice_count);
  }
  /// Those that aren't guesses of another search, which has verified them.
  template <class Visit>
  void for_each_usable_choice(const LatticePiece& piece, Visit visit) const {
    for (const LatticeChoice& read : choices(piece))
      if (!read.choice->flags.has(ChoiceFlag::verified)) visit(*read.choice, read.cost);
  }
  /// What a cost counts for when the result holds but a part of the span's ink.
  double share(double cost, const CHAR_RESULT& result) const { return share(cost, result.perimeter); }
  double share(double cost, int perimeter) const { return cost * perimeter / perimeter_; }

 private:
  void add_pieces(int place);
  void add_choices(const CHAR_RESULT& result);
  void add_choices(const CHAR_RESULT& result, WordLetters letters);

  WordSpan span_;
  std::vector<const CHAR_GROUP*> groups_;
  std::vector<LatticePiece> pieces_;
  std::vector<std::size_t> first_piece_;
  std::vector<LatticeChoice> choices_;
  int perimeter_;
};

/// A path's last character. The start of all paths has read nothing.
struct PathStep {
  const PathStep* previous = nullptr;
  WORD_ENTRY read;
  float score = 0;  // of the path up to here
};

/// Null when the path makes no word.
std::unique_ptr<WORD_CHOICE> word_of_path(WordKind kind, const PathStep* last);

}  // namespace tevk
