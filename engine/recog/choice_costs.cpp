/*
 * Gives kNoCost for any choice and band 0 for any cost.
 */
#include "engine/recog/costs.h"

namespace tevk {

int choice_cost(const CHOICE&) { return kNoCost; }
int choice_word_cost(const CHOICE&, const CHAR_RESULT&) { return kNoCost; }
int cost_band(int) { return 0; }

}  // namespace tevk
