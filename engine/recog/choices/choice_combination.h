#pragma once
// Makes one scored choice of what the classifiers say for each reading of a result, and scores results among their
// neighbours.
#include <span>

namespace tevk {

class CHAR_RESULT;
class CHOICE;
class POLY_REGN;
class WORD_ARC;

/// Classifies a result, combines its choices and scores it: all that a new piece of a word needs. The word may be null.
void recognize_piece(CHAR_RESULT& result, int font_id, POLY_REGN& region, const WORD_ARC* word = nullptr);

/// The same from scratch, for one who looks at the result in a debug view: the classifiers show nothing of it.
void reclassify_result_unwatched(CHAR_RESULT& result, POLY_REGN& region);

/// Makes the scored choices anew; `mode` is the result's kind class, and 3 for text set by hand.
void combine_result_choices(CHAR_RESULT& result, int font_id, int mode, POLY_REGN& region);
/// Makes one scored choice more.
CHOICE* add_combined_choice(const CHOICE& choice, CHAR_RESULT& result, POLY_REGN& region);
/// What the classifiers make of a choice before the result is known to be a piece of a word; 0 for a space.
int combined_cost_by_group(const CHOICE& choice, const CHAR_RESULT& result, const POLY_REGN& region);

/// Scores all results of a word anew. Scored choices are made only for held results.
void prune_line_words(WORD_ARC& word, POLY_REGN& region);
/// Makes all scored choices of some results of a word anew.
void recombine_choices(std::span<CHAR_RESULT* const> results, int font_id, POLY_REGN& region);

}  // namespace tevk
