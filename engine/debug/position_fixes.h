#pragma once
#include "engine/model/groups/choice.h"
#include "host/base/list.h"

namespace tevk {

/// Corrects what a classifier proposes for a result by the place of the result on its text line: there 'o' and 'O'
/// part, or a comma and an apostrophe. The line's rows must be known.
void fix_choices_by_position(SLIST<CHOICE>& choices, CHOICE_SOURCE source, const CHAR_RESULT& result,
                             const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
