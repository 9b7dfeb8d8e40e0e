#include "engine/csel/amm/amm_measuring.h"

#include <bit>
#include <cmath>
#include <cstdlib>

#include "engine/csel/amm/amm_parameters.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/slots/classifier_slot.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// A place along an axis: a pixel and what is beyond it.
struct Place {
  explicit Place(double at) : pixel(static_cast<int>(at)), fraction(static_cast<float>(at - pixel)) {}
  int pixel;
  float fraction;
};

int words_in_row(const PIXELS& image) { return (image.x_size() + 31) / 32; }

/// The pixels of a row's word that belong to the image.
uint32_t pixels_of_word(const PIXELS& image, int i) {
  return 32 * (i + 1) <= image.x_size() ? ~0U : ~0U << (31 - (image.x_size() - 1) % 32);
}

/// The places of an image's ink.
class InkPlaces {
 public:
  explicit InkPlaces(const PIXELS& image) {
    const int height = image.y_size();
    for (int i = 0; i < words_in_row(image); ++i) {
      const uint32_t wanted = pixels_of_word(image, i);
      const auto ink = [&](int y) -> uint64_t { return row_word(image.image_data(0, y), i) & wanted; };
      int count = 0;
      for (int y = 0; y < height; y += 2) {
        const uint64_t upper = ink(y), lower = y + 1 < height ? ink(y + 1) : 0;
        const int lower_count = std::popcount(lower);
        const int both = std::popcount(upper) + lower_count;
        count += both;
        x_sum_ += sum_of_columns(upper << 32 | lower);
        y_sum_ += y * both + lower_count;
      }
      count_ += count;
      x_sum_ += 32 * i * count;
    }
  }
  Place column() const { return mean(x_sum_); }
  Place row() const { return mean(y_sum_); }

 private:
  /// Adds up bit by bit the numbers of the columns that hold ink, in words of two rows.
  static int sum_of_columns(uint64_t ink) {
    return std::popcount(ink & 0x5555'5555'5555'5555) + 2 * std::popcount(ink & 0x3333'3333'3333'3333) +
           4 * std::popcount(ink & 0x0F0F'0F0F'0F0F'0F0F) + 8 * std::popcount(ink & 0x00FF'00FF'00FF'00FF) +
           16 * std::popcount(ink & 0x0000'FFFF'0000'FFFF);
  }
  Place mean(int64_t sum) const { return Place(count_ == 0 ? 0 : static_cast<double>(sum) / count_); }

  int64_t count_ = 0;
  int64_t x_sum_ = 0;
  int64_t y_sum_ = 0;
};

}  // namespace

std::unique_ptr<AMM_IMAGE> amm_measure(const ClassifierInput& input) {
  const LineRows& rows = input.result.first_group->rows;
  const int x_height = rows.base - rows.mean;
  const float middle = (rows.base + rows.mean) / 2.0F - input.result.box.top;  // of the line, below the image's top
  if (x_height <= 0 || std::abs(middle) > 4 * kAmmMostRows) return nullptr;

  const PIXELS& image = *input.image;
  const int width = image.x_size();
  const InkPlaces ink(image);
  const Place column = ink.column(), row(middle);
  auto measured = std::make_unique<AMM_IMAGE>();
  measured->font_id = input.font_id;
  measured->box = input.result.box;
  measured->width = static_cast<float>(width);
  measured->x_height = static_cast<float>(x_height);
  measured->horizontal_fraction = column.fraction;
  measured->vertical_fraction = row.fraction;
  measured->centroid_row = ink.row().fraction + static_cast<float>(ink.row().pixel - row.pixel);
  measured->A = bitimg_from_pixels(image, {column.pixel, row.pixel});
  measured->B = bitimg_from_pixels(image, {std::min(column.pixel + 1, width - 1), row.pixel}, &measured->A);
  return measured;
}

}  // namespace tevk
