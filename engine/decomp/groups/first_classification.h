#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHOICE;
class CLASSIFIER_SLOT;

/// Gives every group its first result and, with a classifier, marks by what it seems to say.
void find_clumps(DLIST<CHAR_GROUP>& groups, CLASSIFIER_SLOT* slot);

/// Marks a group that seems to be a plain letter, or one that hangs below the baseline.
void mark_by_choices(CHAR_GROUP& group, const SLIST<CHOICE>& choices);

}  // namespace tevk
