#pragma once
// Strokes and marks that classifiers confuse, by what each of them proposes.
#include "engine/chop/tree_key.h"
#include "engine/model/groups/char_result.h"

namespace tevk {

class POLY_REGN;
class WORD_CHOICE;

/// What a tall stroke may be; the bits are those of `result_analyse_overhangs`.
struct StrokeQuestion {
  int font_id = 0;
  bool allow_one = false;      // keeps '1' in any case
  bool by_votes_only = false;  // the shape isn't looked at
};
/// Whether text has U+0142, which is a stroke as well.
bool language_has_slashed_l();
int stroke_class_mask(const CHAR_RESULT& result, const StrokeQuestion& question, const POLY_REGN& region);

enum PunctuationReading : uint8_t { kMayBeFullStop = 1, kMayBeComma = 2 };
/// A sum of PunctuationReading bits.
int punct_class_mask(const CHAR_RESULT& result);

/// Whether the cell holds a full stop beside a letter: by its shape alone, and no matter which of them comes first.
bool has_full_stop_beside(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

/// The cost of a lone 'I' or '1' stands in tree `tree` of the model's `class_trees_2`, under 0 for 'I' and 1 for '1'.
struct SINGLE_I_KEY {
  int tree = 0;
  TREE_KEY key;
};
SINGLE_I_KEY single_i_key(const CHAR_RESULT& result);
/// 0 for any other reading.
int single_i_cost(const CHAR_RESULT& result, const CHOICE& reading);

/// Whether the image says nothing of which of both it is.
bool may_be_either(const CHAR_RESULT& result, char16_t a, char16_t b);

constexpr bool is_ring(char16_t code) { return code == u'O' || code == u'0'; }
/// How many wide rings are read as noughts between capitals, and narrow ones as letters between figures.
int misplaced_rings(const WORD_CHOICE& reading);

}  // namespace tevk
