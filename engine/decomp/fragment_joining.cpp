/*
 * Joins no fragments: the call returns at once and the groups stay as they are.
 */
#include "engine/decomp/fragment_joining.h"

namespace tevk {

void join_clump_fragments(const I2BOX&, DLIST<CHAR_GROUP>&, int) {}

}  // namespace tevk
