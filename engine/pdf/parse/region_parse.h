#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class PIXELS;
class POLY_BASE;

/// Makes regions of the outlines of a PDF page with the help of its letters, graphics and lines. `page_colour` is the
/// one that `find_border_colour` gave.
void pdf_parse(DLIST<POLY_BASE>& tree, const PIXELS& image, CLASSIFIER_SLOT* slot, int page_colour);

}  // namespace tevk
