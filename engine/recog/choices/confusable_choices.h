#pragma once
// Readings that can't stand beside each other, and readings that classifiers often miss.

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;

/// Takes out scored choices that can't stand beside the others. The word may be null.
void resolve_confusable_choices(CHAR_RESULT& result, const WORD_ARC* word, int font_id, POLY_REGN& region);
/// Adds 'g' to 'q', 'p' to 'D' and 'y' to 'v'; whether there was one to add.
bool add_confusable_alternatives(CHAR_RESULT& result, int font_id, POLY_REGN& region);

}  // namespace tevk
