#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class PIXELS;
class POLY_REGN;

enum class LineRefit { no, yes };
/// Cuts the lines of fixed-pitch regions along the boundaries of their cells.
void eggslice_regions(const ISLIST<POLY_REGN>& regions, const PIXELS& image, CLASSIFIER_SLOT* slot, LineRefit refit);

}  // namespace tevk
