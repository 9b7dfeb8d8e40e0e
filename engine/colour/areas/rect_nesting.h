#pragma once
// Coloured boxes of a page as rectangles that lie in each other and never cross.
#include <memory>
#include <span>
#include <vector>

#include "engine/model/outlines/vector_outline.h"
#include "host/base/geometry.h"
#include "host/page/letter.h"

namespace tevk {

struct FittedRect {
  I2BOX box;
  POLY_VECT* area = nullptr;  // what it was fitted to; null for the page
  std::vector<std::unique_ptr<FittedRect>> children;
};

/// Puts a rectangle into the tree. It or its neighbours are cut a little where they cross, and its sides leave the
/// letters whole. False when it has no place.
bool insert_fitted_rect(FittedRect& page, std::unique_ptr<FittedRect> rect, std::span<const LETTER> letters);

}  // namespace tevk
