#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class PIXELS;
class POLY_BASE;

/// Hangs the regions of text, which the letters of the file tell, and of graphics into the tree.
void make_text_and_graphics(DLIST<POLY_BASE>& tree, CLASSIFIER_SLOT* slot, const PIXELS& image);

}  // namespace tevk
