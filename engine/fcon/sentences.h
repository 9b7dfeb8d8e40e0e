#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Marks the words that sentences begin and end with, by punctuation, fonts and wide gaps.
void mark_sentences(GALLEY& galley);

}  // namespace tevk
