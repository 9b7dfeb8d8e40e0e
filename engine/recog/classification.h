#pragma once
// Which classifiers look at a result, and in which order.
#include <string_view>

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;

/// Which classifiers `classify_blob_with_set` asks; the numbers are those of the passes before recognition.
enum class BlobPass { all, csel, pcc, fwx };
/// A quick reading of a whole group. `force` asks the others even where the first one gives up.
void classify_blob_with_set(CHAR_RESULT& result, POLY_REGN& region, BlobPass pass, bool force = false);
/// The full reading of a piece of a word. It keeps choices that the result has already.
void classify_piece_with_set(CHAR_RESULT& result, int font_id, POLY_REGN& region);

/// Replaces the choices by this one text, as if every classifier had read it.
void set_result_codes(CHAR_RESULT& result, std::u16string_view codes, POLY_REGN& region);

/// Asks the classifiers that adapt to the page once more.
void reclassify_adaptive_slots(CHAR_RESULT& result, int font_id, POLY_REGN& region);
void refresh_word_adaptive_votes(WORD_ARC& word, POLY_REGN& region);
/// Looks again at how sure the adaptive matcher is of each result of the word.
void rescore_word_results(WORD_ARC& word, POLY_REGN& region);
void reclassify_with_pcc_sisits(CHAR_RESULT& result, POLY_REGN& region);

/// Teaches the adaptive classifiers what a finished word holds.
void learn_from_word(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
