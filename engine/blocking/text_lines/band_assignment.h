#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Measures the typical height of each region's groups.
void region_height_census(const ISLIST<POLY_REGN>& regions, int resolution);
/// Puts the groups into text lines by bands along the region's skew. Answers the slope of the page's lines.
double find_region_skew_lines(const ISLIST<POLY_REGN>& regions, int resolution);

}  // namespace tevk
