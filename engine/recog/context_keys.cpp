/*
 * Answers 0 to each question, so that no result, choice or style differs from another in class or
 * cost.
 */
#include "engine/recog/costs.h"

namespace tevk {

int result_kind_class(CHAR_RESULT&, const DLIST<CHAR_GROUP>&) { return 0; }
int result_context_class(const CHAR_RESULT&) { return 0; }
int class_style_cost(const CHOICE&, const StyleKey&, const POLY_REGN&) { return 0; }
int second_cost(const CHAR_RESULT&, const CHOICE&, int, const POLY_REGN&) { return 0; }

}  // namespace tevk
