/*
 * Gives one answer for all results: a stroke may be '1', 'I' or 'l', a mark may be a full stop or
 * a comma, and the key of votes is 0.
 */
#include "engine/recog/look_alikes.h"

#include "engine/model/groups/result_measures.h"

namespace tevk {

int stroke_class_mask(const CHAR_RESULT&, const StrokeQuestion&, const POLY_REGN&) {
  return kMayBeOne | kMayBeCapitalI | kMayBeSmallL;
}
int punct_class_mask(const CHAR_RESULT&) { return kMayBeFullStop | kMayBeComma; }
int tall_letter_votes_key(const CHAR_RESULT&) { return 0; }

}  // namespace tevk
