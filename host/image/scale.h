#pragma once
// Copies of images in another size.
#include <optional>

#include "host/image/image.h"

namespace tevk {

/// What becomes of the pixels that fall into one.
enum class StretchMode {
  nearest = 0,    // one of them stands for all
  darkest = 1,    // ink if any is ink
  lightest = 2,   // ink if all are ink
  area_mean = 3,  // 1-bit images become grey
};

/// Copies a part of an image, or all of it, in the given size. The resolution changes by the same factor.
CImage GetImageArea(const CImage& source, std::optional<tagRECT> area = {}, std::optional<I2COORD> size = {},
                    StretchMode mode = StretchMode::nearest);

/// A grey or colour scan of so low a resolution that thin strokes would be lost on the way to 1 bit comes back in
/// twice or four times the size and resolution, a fax with oblong pixels with square ones, any other image as it is.
CImage enlarged_for_reading(CImage scan);

}  // namespace tevk
