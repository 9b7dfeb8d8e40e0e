#pragma once
#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_rows.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

/// Corrects what a classifier proposes for a result by the place of the result on its text line: there 'o' and 'O'
/// part, or a comma and an apostrophe. The line's rows must be known.
void fix_choices_by_position(SLIST<CHOICE>& choices, CHOICE_SOURCE source, const CHAR_RESULT& result,
                             const DLIST<CHAR_GROUP>& groups);

/// Whether the other case of a letter always differs from it in size only, as that of "c" does.
bool looks_like_its_other_case(char16_t letter);

/// Whether a character ends above the base row, as numerators and the numbers of notes do.
bool is_raised(const I2BOX& box, const LineRows& rows);

}  // namespace tevk
