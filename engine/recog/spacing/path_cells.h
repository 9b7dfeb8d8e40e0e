#pragma once
// The characters of a region's chosen words, as the spacing fixes go over them.
#include <vector>

#include "engine/model/words/word.h"
#include "engine/recog/spacing/pair_spacing.h"

namespace tevk {

struct PathCell {
  CHAR_RESULT& result;
  const CHOICE& choice;
  WORD_ARC& word;
  int word_index = 0;        // in the chosen path
  int entry = 0;             // among the word's entries
  bool begins_part = false;  // of a compound that a dictionary put together

  char16_t code() const { return choice.codes[0]; }
  bool is_single_digit() const;
  SpacedCharacter spaced() const { return {result, choice, word}; }
};

/// Without the spaces.
std::vector<PathCell> path_cells(const POLY_REGN& region);

/// Nothing that follows the cell can belong to its word.
bool ends_line(const PathCell& cell);

}  // namespace tevk
