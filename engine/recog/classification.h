#pragma once
// Which classifiers look at a result, and in which order.
#include <string_view>

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;

/// Which classifiers `classify_blob_with_set` asks; the numbers are those of the passes before recognition.
enum class BlobPass { all, csel, pcc, fwx };
/// A quick reading of a whole group. `force` asks the others even where the first one gives up.
void classify_blob_with_set(CHAR_RESULT& result, POLY_REGN& region, BlobPass pass, bool force = false);
/// The full reading of a piece of a word. It keeps choices that the result has already.
void classify_piece_with_set(CHAR_RESULT& result, int font_id, POLY_REGN& region);

/// Replaces the choices by this one text, as if every classifier had read it.
void set_result_codes(CHAR_RESULT& result, std::u16string_view codes, POLY_REGN& region);

void reclassify_with_pcc_sisits(CHAR_RESULT& result, POLY_REGN& region);

/// Has all classifiers read a result once more and show their work, whatever is known of it.
void classify_result_watched(CHAR_RESULT& result, POLY_REGN& region);
/// Whether the classifier that a program brings along reads the result.
bool pclass_has_answer(CHAR_RESULT& result, POLY_REGN& region);

}  // namespace tevk
