#pragma once
#include <span>
#include <vector>

#include "tools/models/csel/shape_index.h"

namespace tevk {

/// The centres of up to `count` groups of like shapes.
std::vector<Shape> cluster_centres(std::span<const Shape> shapes, int count);

}  // namespace tevk
