/*
 * Takes a group, its line, a slot and a region, and changes none of them.
 */
#include "engine/chop/vector_chopper.h"

namespace tevk {

void vectchop_split_group(DLIST_ITERATOR<CHAR_GROUP>&, TEXT_LINE&, CLASSIFIER_SLOT*, POLY_REGN&) {}

}  // namespace tevk
