#pragma once
#include "tools/models/language/prose.h"
#include "tools/models/numbers/random.h"

namespace tevk {

/// Prose with raised figures behind some of its words, as they refer to notes.
Prose with_note_numbers(Prose prose, Random& random);

}  // namespace tevk
