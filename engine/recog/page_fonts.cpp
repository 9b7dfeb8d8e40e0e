#include "engine/recog/page_fonts.h"

namespace tevk {

void assign_page_fonts(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
