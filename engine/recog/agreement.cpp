/*
 * Answers the same for whatever it is given: kNoCost for the sources, an empty text and 0.
 */
#include "engine/recog/choice_combination.h"
#include "engine/recog/costs.h"

namespace tevk {

int check_char_sources(const CHAR_RESULT&, const CHOICE&, int, const POLY_REGN&) { return kNoCost; }
std::string agreement_text(const CHOICE&, const CHAR_RESULT&) { return {}; }
int single_i_cost(const CHAR_RESULT&, const CHOICE&) { return 0; }

}  // namespace tevk
