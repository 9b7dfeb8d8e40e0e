#pragma once
#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Writes how heavy the fonts are to the log, when `fontmgr_debug_bold` is set.
void dump_font_list(const char* title, const DLIST<FONT_RECORD>& fonts);

}  // namespace tevk
