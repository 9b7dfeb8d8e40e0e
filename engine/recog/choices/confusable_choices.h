#pragma once
// Readings that can't stand beside each other, and readings that classifiers often miss.
#include "host/base/parameter.h"

namespace tevk {

/// What becomes of readings that others rule out: above 1 they stay as the last ones, above 2 those that the votes of a
/// classifier rule out go.
inline INT_THRESHOLD combine_keep_demoted{3};

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;

/// Takes out scored choices that can't stand beside the others. The word may be null.
void resolve_confusable_choices(CHAR_RESULT& result, const WORD_ARC* word, int font_id, POLY_REGN& region);
/// Adds 'g' to 'q', 'p' to 'D' and 'y' to 'v'; whether there was one to add.
bool add_confusable_alternatives(CHAR_RESULT& result, int font_id, POLY_REGN& region);

}  // namespace tevk
