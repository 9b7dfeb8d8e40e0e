#pragma once
// A word as its font is told by: its letters with their ink, measured once.
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"

namespace tevk {

/// A letter that was read. Spaces have none.
struct FontLetter {
  CHAR_GROUP& group;
  CHAR_RESULT& result;
  CHOICE& choice;  // the best one
  int area;        // without sign
  int perimeter;

  char16_t code() const { return choice.codes[0]; }
  float stroke() const { return perimeter > 0 ? static_cast<float>(area) / static_cast<float>(perimeter) : 0; }
  /// How likely the letter is read right, before its word is known.
  int reading_cost(const POLY_REGN& region) const;
};

/// What a word's letters say together.
struct FONT_WORD {
  FONT_WORD(WORD_GRAPH_NODE& word_node, POLY_REGN& word_region);

  WORD_GRAPH_NODE& node;
  POLY_REGN& region;
  std::vector<FontLetter> letters;
  int slant_vote = 0;  // above 0: italic, below 0: upright

  WORD_ARC* arc() const { return node.outgoing.front(); }
  /// Above 0 when the first letter has a cell of fixed pitch.
  int pitch_sign() const { return node.first_group->flags.has(GroupFlag::pitch_cell) ? 1 : -1; }
  bool has_text() const;
  WordStyleCounts style_counts() const { return word_style_counts(arc(), region); }
  /// A mean over its letters and digits; 0 without any.
  float mean_stroke() const;
};

}  // namespace tevk
