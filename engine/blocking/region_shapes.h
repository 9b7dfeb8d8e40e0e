#pragma once
// What the shape of a text region tells about it.
#include "host/base/geometry.h"

namespace tevk {

class POLY_REGN;

/// Whether the region is a column of characters that stand below each other.
bool is_vertical_text_region(const POLY_REGN& region, int resolution);

/// Whether the region is one row of text that stands at the top, at the bottom or in the middle of the box, as headings
/// and page numbers do. Long flat groups make it a rule.
bool is_single_line_region(const POLY_REGN& region, const I2BOX& content, int resolution);

}  // namespace tevk
