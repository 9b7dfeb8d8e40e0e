/*
 * Gives no group a result: the groups and the slot stay untouched.
 */
#include "engine/decomp/first_classification.h"

namespace tevk {

void find_clumps(DLIST<CHAR_GROUP>&, CLASSIFIER_SLOT*) {}

}  // namespace tevk
