#pragma once
#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Makes the fonts' votes for bold agree: no bold font has thinner strokes than one that isn't.
void unify_font_boldness(DLIST<FONT_RECORD>& fonts);
/// In a book the main font isn't bold, nor is one of about its size that shares lines with others.
void mark_book_fonts(DLIST<FONT_RECORD>& fonts, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
