#pragma once
#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Writes how heavy the fonts are to the log, when `fontmgr_debug_bold` is set.
void dump_font_list(const char* title, const DLIST<FONT_RECORD>& fonts);
/// The same for the fonts of the words in the debug focus box, which are those of the page once the list is empty.
void trace_debug_word_font(const ISLIST<POLY_REGN>& regions, const DLIST<FONT_RECORD>& fonts);

}  // namespace tevk
