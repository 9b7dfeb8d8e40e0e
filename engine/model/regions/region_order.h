#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;

/// What `POLY_REGN::sort_children_into` does, in the reading order of a page whose lines have this slope.
void collect_in_reading_order(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out, ISLIST<POLY_REGN>& other_out,
                              bool table_aware, double skew);

}  // namespace tevk
