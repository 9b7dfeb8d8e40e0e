#pragma once
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Drops the specks of a dusty page, which would join its columns or become zones: those that stand alone in the white,
/// and those that are too small for the dots of its text. Full stops and commas stay, dots that lead from an entry to
/// its page number, and bullets below each other.
void remove_dust(DLIST<POLY_BASE>& tree, const PIXELS& image);

}  // namespace tevk
