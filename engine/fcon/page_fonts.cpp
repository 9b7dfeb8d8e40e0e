/*
 * Does nothing, so the fonts in the state stay as they are.
 */
#include "engine/fcon/page_fonts.h"

namespace tevk {

void assign_page_fonts(FCON_STATE&) {}

}  // namespace tevk
