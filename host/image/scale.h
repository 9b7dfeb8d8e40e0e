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

/// A 1-bit image in half its size and resolution: a pixel is ink when at least two of the four that it stands for are.
CImage halved(const CImage& ink);

/// A grey image in a larger size and resolution, with smooth edges.
CImage enlarged(const CImage& grey, double factor);

/// Fax machines make pixels that are higher than wide: such a scan comes back with square ones, any other as it is.
CImage with_square_pixels(CImage scan);

}  // namespace tevk
