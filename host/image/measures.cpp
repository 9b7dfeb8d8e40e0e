/*
 * Counts pixels by value, row by row, within the part of the area that lies inside the image; if
 * nothing does, all counts are 0. Colour goes through grey first.
 */
#include "host/image/measures.h"

#include "host/image/bit_rows.h"
#include "host/image/depth.h"

namespace tevk {

std::array<uint32_t, 256> ImageHistogram(const CImage& image, std::optional<tagRECT> area) {
  if (image.bits_per_pixel() == 24) return ImageHistogram(to_grey(image), area);
  std::array<uint32_t, 256> counts{};
  const tagRECT part = image.clip(area.value_or(tagRECT{0, 0, image.x_size(), image.y_size()}));
  if (part.is_empty()) return counts;
  for (int y = part.top; y < part.bottom; ++y) {
    const uint8_t* row = image.row(y);
    if (image.bits_per_pixel() == 1) {
      counts[1] += count_ink(row, part.left, part.right);
    } else {
      for (int x = part.left; x < part.right; ++x) ++counts[row[x]];
    }
  }
  // Paper is what the ink leaves: 7 of 40 pixels give 33.
  if (image.bits_per_pixel() == 1) counts[0] = part.width() * part.height() - counts[1];
  return counts;
}

}  // namespace tevk
