#pragma once
#include <string_view>

#include "engine/model/outlines/outline_node.h"
#include "host/base/parameter.h"

namespace tevk {

/// For developers, when the parameter asks for it: draws an area and all in it, rectangles in a colour of their own,
/// over the regions of a page if there are any.
void show_areas(const POLY_BASE& top, std::string_view caption, const INT_THRESHOLD& is_wanted,
                const POLY_BASE* regions = nullptr);

}  // namespace tevk
