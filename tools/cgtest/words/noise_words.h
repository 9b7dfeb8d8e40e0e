#pragma once
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Marks the words of the result that stand for none of the reference as noise.
void mark_noise_words(PAGE_PAIR& words);
/// Leaves only marked words, and those that hold the text of the reference, in the region's word graph.
void remove_doubtful_words(POLY_REGN& region);

}  // namespace tevk
