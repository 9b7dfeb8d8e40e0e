#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class POLY_REGN;

enum class LineRefit { no, yes };
/// Cuts the lines of fixed-pitch regions along the boundaries of their cells, and joins what stands in one cell. New
/// characters are read when a classifier is given.
void eggslice_regions(const ISLIST<POLY_REGN>& regions, CLASSIFIER_SLOT* slot, LineRefit refit);

}  // namespace tevk
