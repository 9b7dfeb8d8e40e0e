/*
 * The search for small capitals is empty: the regions stay untouched.
 */
#include "engine/face/words/small_capitals.h"

namespace tevk {

void find_small_capitals(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
