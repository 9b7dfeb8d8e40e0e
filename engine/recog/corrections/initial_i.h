#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

class POLY_REGN;

/// Decides between readings that differ in the case of their first letter alone, an 'i', or in the strokes of "il", by
/// what stands around. The others lose their chance to come first.
void rate_initial_i(const SC_WORD& readings, const WORD_ARC& word, const POLY_REGN& region);

}  // namespace tevk
