#pragma once
#include "engine/blocking/sizes/word_size_choice.h"

namespace tevk {

class POLY_REGN;

/// Gives each word of a line of the region the size that its own heights tell, unless one of the sizes around it
/// explains them as well.
void estimate_word_sizes(const POLY_REGN& region, BK_LINE& line, const WordSizeSource& source);
/// Gives each word the line's size, moved to where the heights of the word lie.
void refine_word_sizes(const POLY_REGN& region, BK_LINE& line, int min_height);

}  // namespace tevk
