/*
 * Defines place_graphic_letters with an empty body, so calls change nothing.
 */
#include "engine/face/graphic_placeholders.h"

namespace tevk {

void place_graphic_letters(CPage&, const DLIST<POLY_BASE>&) {}

}  // namespace tevk
