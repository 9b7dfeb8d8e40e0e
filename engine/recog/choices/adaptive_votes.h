#pragma once
// The votes of the classifiers that adapt to the page. They change while the page is read.
namespace tevk {

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;

/// Notes what the adaptive matcher says of a result, and holds the result's groups where that is decisive. Comes after
/// each round of classification. `scores_all` first has CSEL tell how well each choice suits the result.
void score_result_choices(CHAR_RESULT& result, POLY_REGN& region, bool scores_all = false);

/// Asks the adaptive classifiers once more; the result loses its scored choices.
void reclassify_adaptive_slots(CHAR_RESULT& result, int font_id, POLY_REGN& region);
/// The same for all results of a word that leave a doubt, which keep their scored choices.
void refresh_word_adaptive_votes(WORD_ARC& word, POLY_REGN& region);
/// Looks again at how sure the adaptive matcher is of each result of the word.
void rescore_word_results(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
