#pragma once
// Makes one scored choice of what the classifiers say for each reading of a result, and scores results among their
// neighbours.
#include <string>

namespace tevk {

class CHAR_RESULT;
class CHOICE;
class POLY_REGN;
class WORD_ARC;

/// Classifies a result, combines its choices and scores it: all that a new piece of a word needs. The word may be null.
void recognize_piece(CHAR_RESULT& result, int font_id, POLY_REGN& region, const WORD_ARC* word = nullptr);

/// Makes the scored choices anew; `mode` is the result's kind class, and 3 for text set by hand.
void combine_result_choices(CHAR_RESULT& result, int font_id, int mode, POLY_REGN& region);
CHOICE* add_combined_choice(const CHOICE& choice, CHAR_RESULT& result, POLY_REGN& region);
/// Takes out scored choices that can't stand beside the others.
void resolve_confusable_choices(CHAR_RESULT& result, const WORD_ARC* word, int font_id, POLY_REGN& region);
/// Adds 'g' to 'q', 'p' to 'D' and 'y' to 'v'; whether there was one to add.
bool add_confusable_alternatives(CHAR_RESULT& result, int font_id, POLY_REGN& region);

/// Sets the costs of the result among its neighbours and answers the least of them.
int score_result(CHAR_RESULT& result, POLY_REGN& region);

// For all results of a word.
void prune_line_words(WORD_ARC& word, POLY_REGN& region);
void recombine_word_choices(WORD_ARC& word, POLY_REGN& region);

/// The cost of a reading by which classifiers agree with it.
int check_char_sources(const CHAR_RESULT& result, const CHOICE& choice, int mode, const POLY_REGN& region);
/// How far they do, in words for a log.
std::string agreement_text(const CHOICE& choice, const CHAR_RESULT& result);
/// The cost of a lone 'I' or '1'.
int single_i_cost(const CHAR_RESULT& result, const CHOICE& choice);

}  // namespace tevk
