#include "engine/csel/amm/amm_measuring.h"

#include <bit>
#include <cmath>
#include <cstdlib>

#include "engine/csel/amm/amm_parameters.h"
#include "engine/debug/classifier_slot.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

INT_THRESHOLD amm_cog_moments{1};    // the ink's centre and spread in place of the image's
INT_THRESHOLD amm_bl_centroid_x{1};  // the ink's centre column in place of the image's

/// A place along an axis: a pixel and what is beyond it.
struct Place {
  explicit Place(double at) : pixel(static_cast<int>(at)), fraction(static_cast<float>(at - pixel)) {}
  int pixel;
  float fraction;
};

/// Sums over the places of ink along one axis.
struct Moments {
  int64_t sum = 0;
  int64_t squares = 0;

  void add(int64_t at, int64_t count) {
    sum += at * count;
    squares += at * at * count;
  }
  double mean(int64_t count) const { return count == 0 ? 0 : static_cast<double>(sum) / count; }
  float spread(int64_t count) const {
    if (count == 0) return 0;
    const auto n = static_cast<double>(count);
    return static_cast<float>(std::sqrt((static_cast<double>(squares) - static_cast<double>(sum) * sum / n) / n));
  }
};

struct InkMoments {
  explicit InkMoments(const PIXELS& image) {
    const int words = (image.x_size() + 31) / 32;
    const uint32_t last_pixels = ~0U << (31 - (image.x_size() - 1) % 32);
    for (int y = 0; y < image.y_size(); ++y) {
      const int64_t before = count;
      for (int i = 0; i < words; ++i) {
        uint32_t ink = row_word(image.image_data(0, y), i) & (i + 1 == words ? last_pixels : ~0U);
        count += std::popcount(ink);
        for (; ink != 0; ink &= ink - 1) x.add(32 * i + 31 - std::countr_zero(ink), 1);
      }
      this->y.add(y, count - before);
    }
  }
  Place column() const { return Place(x.mean(count)); }
  Place row() const { return Place(y.mean(count)); }

  int64_t count = 0;
  Moments x;
  Moments y;
};

void set_images(AMM_IMAGE& measured, const PIXELS& image, I2COORD anchor, int second_column) {
  measured.A = bitimg_from_pixels(image, anchor);
  measured.B = bitimg_from_pixels(image, {second_column, anchor.y});
}

std::unique_ptr<AMM_IMAGE> new_image(const ClassifierInput& input) {
  auto measured = std::make_unique<AMM_IMAGE>();
  measured->style_key = static_cast<uint32_t>(input.font_id);
  measured->box = input.result.box;
  return measured;
}

}  // namespace

LetterBand line_band(const CHAR_RESULT& result) {
  const LineRows& rows = result.first_group->rows;
  return {rows.base - rows.mean, (rows.base + rows.mean) / 2.0F - result.box.top};
}

std::unique_ptr<AMM_IMAGE> amm_measure_bl(const ClassifierInput& input) {
  const LetterBand band = line_band(input.result);
  const int farthest = 4 * amm_max_height;
  if (band.height <= 0 || std::abs(band.centre) > farthest) return nullptr;

  const PIXELS& image = *input.image;
  const int width = image.x_size();
  const InkMoments ink(image);
  const Place column = amm_bl_centroid_x ? ink.column() : Place((width - 1) * 0.5);
  const Place row(band.centre);
  auto measured = new_image(input);
  measured->width = static_cast<float>(width);
  measured->height = static_cast<float>(band.height);
  measured->ink_count = static_cast<int>(ink.count);
  measured->horizontal_fraction = column.fraction;
  measured->vertical_fraction = row.fraction;
  measured->centroid_row = ink.row().fraction + static_cast<float>(ink.row().pixel - row.pixel);
  set_images(*measured, image, {column.pixel, row.pixel}, std::min(column.pixel + 1, width - 1));
  return measured;
}

std::unique_ptr<AMM_IMAGE> amm_measure_cog(const ClassifierInput& input) {
  const PIXELS& image = *input.image;
  const InkMoments ink(image);
  const auto place = [](const Place& of_ink, int size) { return amm_cog_moments ? of_ink : Place(size * 0.5); };
  const Place column = place(ink.column(), image.x_size());
  const Place row = place(ink.row(), image.y_size());
  auto measured = new_image(input);
  measured->width = amm_cog_moments ? ink.x.spread(ink.count) : static_cast<float>(image.x_size());
  measured->height = amm_cog_moments ? ink.y.spread(ink.count) : static_cast<float>(image.y_size());
  measured->ink_count = static_cast<int>(ink.count);
  measured->horizontal_fraction = column.fraction;
  measured->vertical_fraction = row.fraction;
  set_images(*measured, image, {column.pixel, row.pixel}, column.pixel + 1);
  return measured;
}

}  // namespace tevk
