#pragma once
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Drops the specks of a dusty page, which would join its columns: those that stand alone in the white, but not the
/// dots of a row that leads from an entry to its page number, and those that are too small for the dots of its text.
void remove_dust(DLIST<POLY_BASE>& tree, const PIXELS& image);

}  // namespace tevk
