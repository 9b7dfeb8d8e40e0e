#pragma once
// Coloured boxes of a page as exact rectangles that lie in each other and never cross.
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/vector_outline.h"
#include "host/base/geometry.h"
#include "host/image/image.h"
#include "host/page/letter.h"

namespace tevk {

struct FittedRect {
  I2BOX box;
  POLY_VECT* area = nullptr;  // what it was fitted to; null for the page
  std::vector<std::unique_ptr<FittedRect>> children;
};

/// Where a rectangle with rough sides means to lie.
I2BOX fit_rect_sides(const POLY_VECT& outline);

/// Moves the sides of a coloured box to where its colour ends in an image.
I2BOX fit_sides_to_colour(const I2BOX& box, const CImage& image, RGB8 colour);
/// Which of some lines, side by side, is the edge of a colour: the differences from it and the brightness of each tell.
/// None when no line stands out.
std::optional<int> find_colour_edge(std::span<const int> differences, std::span<const int> brightness);

/// Puts a rectangle into the tree. It or its neighbours are cut a little where they cross, and its sides leave the
/// letters whole. False when it has no place.
bool insert_fitted_rect(FittedRect& page, std::unique_ptr<FittedRect> rect, std::span<const LETTER> letters);

}  // namespace tevk
