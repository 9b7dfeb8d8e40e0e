#pragma once
#include "engine/recog/fonts/weight_grid.h"

namespace tevk {

/// Looks again at words whose font isn't that of the word before or behind: they may have one of those, or another.
void review_odd_word_fonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid);
/// Gives a font to the words that have none yet.
void assign_fonts_to_unfonted_words(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid);

}  // namespace tevk
