#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Drops the smallest outlines of a page that is covered with them.
void remove_specks(DLIST<POLY_BASE>& tree, I2COORD page_size);

/// Tags outlines that may be dots of dot-matrix print, so that they count as fairly straight.
void tag_small_outlines(DLIST<POLY_BASE>& tree);

}  // namespace tevk
