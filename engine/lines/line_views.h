#pragma once
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Shows the rule lines and the cells of a list of nodes over the page, as far as that is switched on.
void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes);

}  // namespace tevk
