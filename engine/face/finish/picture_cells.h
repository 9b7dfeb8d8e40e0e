#pragma once
#include <optional>

#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// A table cell that a picture fills.
struct PictureCell {
  int number = 0;
  I2BOX box;             // on the page
  int letter_index = 0;  // where its letters belong
};
/// Makes one of the empty cells under the box. None where they hold text, don't make a rectangle, or are ruled off.
std::optional<PictureCell> merge_cells_under_box(CPage& page, int zone_index, I2BOX box);

}  // namespace tevk
