/*
 * All four calls return at once and leave the result and the region they are given unchanged.
 */
#include "engine/recog/classification.h"

namespace tevk {

void classify_blob_with_set(CHAR_RESULT&, POLY_REGN&, BlobPass, bool) {}
void classify_piece_with_set(CHAR_RESULT&, int, POLY_REGN&) {}
void set_result_codes(CHAR_RESULT&, std::u16string_view, POLY_REGN&) {}
void reclassify_with_pcc_sisits(CHAR_RESULT&, POLY_REGN&) {}

}  // namespace tevk
