#pragma once
#include "engine/fcon/bold/word_runs.h"

namespace tevk {

/// The words before and behind one in its line; where the line begins or ends, the two on its other side. Null for
/// none.
struct NearestWords {
  const FCON_WORD* first = nullptr;  // the nearer one of two on the same side
  const FCON_WORD* second = nullptr;
  bool are_on_both_sides = false;

  bool are_both() const { return first && second; }
  bool are_bold() const { return are_both() && is_bold(*first) && is_bold(*second); }
  bool are_regular() const { return are_both() && !is_bold(*first) && !is_bold(*second); }
};
NearestWords nearest_words(const GALLEY& galley, int word);
/// The same, but each word without ink gives way to the one behind it.
NearestWords nearest_inked_words(const GALLEY& galley, int word);

/// A single large letter at the head of a text that stands beside it.
bool is_initial(const GALLEY& galley, int word);

}  // namespace tevk
