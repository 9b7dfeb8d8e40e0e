#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CLASSIFIER_SLOT;
class POLY_REGN;
class TEXT_LINE;

/// Cuts a wide group wherever its chops ask for it, and lets the classifier, if any, look at the pieces. The iterator
/// stands on the group and afterwards on its last piece.
void vectchop_split_group(DLIST_ITERATOR<CHAR_GROUP>& place, const TEXT_LINE& line, CLASSIFIER_SLOT* slot,
                          POLY_REGN& region);

}  // namespace tevk
