#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CLASSIFIER_SLOT;

/// Gives every group its first result and, with a classifier, a shape class by what it seems to say.
void find_clumps(DLIST<CHAR_GROUP>& groups, CLASSIFIER_SLOT* slot);

}  // namespace tevk
