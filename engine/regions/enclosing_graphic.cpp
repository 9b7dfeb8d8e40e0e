/*
 * Neither function looks at its arguments: the search answers null and the outline yields no
 * pieces.
 */
#include "engine/regions/enclosing_graphic.h"

namespace tevk {

POLY_REGN* find_enclosing_graphic(POLY_REGN&, const BlockingPage&) { return nullptr; }
std::vector<POLY_REGN*> outline_from_lines(POLY_REGN&) { return {}; }

}  // namespace tevk
