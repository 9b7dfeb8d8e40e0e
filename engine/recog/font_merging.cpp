/*
 * Reports that no merge took place and changes neither font nor list.
 */
#include "engine/recog/initial_fonts.h"

namespace tevk {

bool merge_font_into_earlier(FONT_RECORD&, bool, DLIST<FONT_RECORD>&) { return false; }

}  // namespace tevk
