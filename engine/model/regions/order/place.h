#pragma once
// Where regions stand for somebody who reads the page.
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/geometry.h"

namespace tevk {

/// Boxes are those of a level page. A picture or a frame that holds text stands where its text does.
struct Place {
  POLY_REGN* region = nullptr;
  I2BOX box;
  std::vector<I2BOX> lines;  // of text; the box before there are lines
  bool has_text = false;
  std::vector<Place> on_it;  // of a picture that is read for itself: it and what lies on it
};
using Places = std::vector<const Place*>;

I2BOX box_of(const Places& places);

/// Parts what has white space between it over the whole width, from top to bottom.
std::vector<Places> rows_of(Places places);
Places joined_rows(const std::vector<Places>& rows, std::size_t begin, std::size_t end);

}  // namespace tevk
