#pragma once
// Picks and compares choices of classifiers.
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "host/base/list.h"

namespace tevk {

/// Equal, or as hard to tell apart as '0' and 'O'.
bool choices_agree(const CHOICE* a, const CHOICE* b);

/// Whether others confirm the adaptive matcher's reading, or it is much surer than they are.
bool amm_is_decisive(const CHAR_RESULT& result);
/// Whether the adaptive matcher's own choice is far nearer than another reading, which it gave the score `AMA`.
bool amm_is_much_surer(const CHOICE& adaptive_choice, int AMA);

/// What the first classifier takes for no character, and is too wide for one. The others hardly ever know better, and
/// most joins that are tried are such.
bool is_refused_as_wide(const CHAR_RESULT& result);

/// The choices of the classifiers begin behind the scored ones; null when there are none.
CHOICE* first_raw_choice(const SLIST<CHOICE>& choices);

/// The first choice of a source, UNKNOWN for any; the list's first when it has none. The second skips marks for splits,
/// joins and rejects.
CHOICE* first_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source);
CHOICE* first_real_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source);
/// What a classifier read the same; the choice itself when none did.
const CHOICE* find_equal_choice(const CHOICE& choice, const SLIST<CHOICE>& choices);

}  // namespace tevk
