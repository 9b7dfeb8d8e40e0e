/*
 * Gives kNoCost for any result, whatever its region.
 */
#include "engine/recog/choice_combination.h"
#include "engine/recog/costs.h"

namespace tevk {

int score_result(CHAR_RESULT&, POLY_REGN&) { return kNoCost; }

}  // namespace tevk
