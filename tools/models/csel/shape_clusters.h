#pragma once
#include <span>
#include <vector>

#include "tools/models/csel/shape_index.h"

namespace tevk {

/// The centres of up to `count` groups of like shapes, all of one class.
std::vector<ClassedShape> cluster_centres(std::span<const ClassedShape> shapes, int count);

}  // namespace tevk
