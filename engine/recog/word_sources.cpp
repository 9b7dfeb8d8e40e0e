/*
 * Answers an array of null pointers, so no search has a reading.
 */
#include "engine/recog/word_sources.h"

namespace tevk {

SC_WORD split_choices_by_source(const WORD_ARC&) { return {}; }

}  // namespace tevk
