/*
 * Turns the image of a character into an AMM_IMAGE in one of two ways, which differ in the row
 * they anchor on: the middle of the line's letter band, or the centre of the ink or image. The
 * anchor is split into a whole pixel, at which the bit images are cut, and a fraction, which later
 * helps to align them. Ink centres are summed a word at a time, two rows together. Both ways end
 * in the same pair of bit images, whose anchors are normally one column apart.
 */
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

INT_THRESHOLD amm_cog_moments{1};    // the ink's centre and spread in place of the image's
INT_THRESHOLD amm_bl_centroid_x{1};  // the ink's centre column in place of the image's

/// A place along an axis: a pixel and what is beyond it.
struct Place {
  // Cuts towards zero, so 12.75 becomes 12 and 0.75, while -2.5 becomes -2 and -0.5.
  explicit Place(double at) : pixel(static_cast<int>(at)), fraction(static_cast<float>(at - pixel)) {}
  int pixel;
  float fraction;
};

int words_in_row(const PIXELS& image) { return (image.x_size() + 31) / 32; }

/// The pixels of a row's word that belong to the image.
uint32_t pixels_of_word(const PIXELS& image, int i) {
  // Masks out padding behind the last column. For a width of 40 the second word keeps its top 8
  // bits.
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
        // Two rows share a 64-bit word, so one set of bit counts serves both. An odd last row is
        // paired with an empty one.
        const uint64_t upper = ink(y), lower = y + 1 < height ? ink(y + 1) : 0;
        const int lower_count = std::popcount(lower);
        const int both = std::popcount(upper) + lower_count;
        count += both;
        x_sum_ += sum_of_columns(upper << 32 | lower);
        // The lower row is y + 1, so its pixels count once more: 3 pixels in row 4 and 2 in row 5
        // give 4 * 5 + 2 = 22.
        y_sum_ += y * both + lower_count;
      }
      count_ += count;
      // The sums so far hold columns 0 to 31 within the word; this adds the word's own offset for
      // all its pixels at once.
      x_sum_ += 32 * i * count;
    }
  }
  Place column() const { return mean(x_sum_); }
  Place row() const { return mean(y_sum_); }

 private:
  /// Adds up bit by bit the numbers of the columns that hold ink, in words of two rows.
  static int sum_of_columns(uint64_t ink) {
    // Each mask picks the columns whose number has one certain binary digit, and the count is
    // weighted by that digit. Column 2 is bit 29 of its half and meets only the second mask, which
    // adds 2.
    return std::popcount(ink & 0x5555'5555'5555'5555) + 2 * std::popcount(ink & 0x3333'3333'3333'3333) +
           4 * std::popcount(ink & 0x0F0F'0F0F'0F0F'0F0F) + 8 * std::popcount(ink & 0x00FF'00FF'00FF'00FF) +
           16 * std::popcount(ink & 0x0000'FFFF'0000'FFFF);
  }
  // An image without ink gets 0, not a division by zero.
  Place mean(int64_t sum) const { return Place(count_ == 0 ? 0 : static_cast<double>(sum) / count_); }

  int64_t count_ = 0;
  int64_t x_sum_ = 0;
  int64_t y_sum_ = 0;
};

/// How far ink is spread along one axis.
class InkSpread {
 public:
  void add(int64_t at) {
    ++count_;
    sum_ += at;
    squares_ += at * at;
  }
  float deviation() const {
    if (count_ == 0) return 0;
    const auto n = static_cast<double>(count_);
    // The mean of the squares less the square of the mean, without a second pass. Places 2 and 4
    // have squares of 20 and a sum of 6, so (20 - 18) / 2 gives a deviation of 1.
    return static_cast<float>(std::sqrt((static_cast<double>(squares_) - static_cast<double>(sum_) * sum_ / n) / n));
  }

 private:
  int64_t count_ = 0;
  int64_t sum_ = 0;
  int64_t squares_ = 0;
};

void set_images(AMM_IMAGE& measured, const PIXELS& image, I2COORD anchor, int second_column) {
  measured.A = bitimg_from_pixels(image, anchor);
  measured.B = bitimg_from_pixels(image, {second_column, anchor.y}, &measured.A);
}

std::unique_ptr<AMM_IMAGE> new_image(const ClassifierInput& input) {
  auto measured = std::make_unique<AMM_IMAGE>();
  measured->font_id = input.font_id;
  measured->box = input.result.box;
  return measured;
}

}  // namespace

// Rows count downwards, so a base of 100 and a mean of 60 give a height of 40. With the box's top
// at 50, the centre is row 30 of the image.
LetterBand line_band(const CHAR_RESULT& result) {
  const LineRows& rows = result.first_group->rows;
  return {rows.base - rows.mean, (rows.base + rows.mean) / 2.0F - result.box.top};
}

std::unique_ptr<AMM_IMAGE> amm_measure_bl(const ClassifierInput& input) {
  const LetterBand band = line_band(input.result);
  const int farthest = 4 * amm_max_height;
  // A band without height or too far from the image gives no measurement, so callers must expect
  // null.
  if (band.height <= 0 || std::abs(band.centre) > farthest) return nullptr;

  const PIXELS& image = *input.image;
  const int width = image.x_size();
  const InkPlaces ink(image);
  const Place column = amm_bl_centroid_x ? ink.column() : Place((width - 1) * 0.5);
  const Place row(band.centre);
  auto measured = new_image(input);
  measured->width = static_cast<float>(width);
  measured->height = static_cast<float>(band.height);
  measured->horizontal_fraction = column.fraction;
  measured->vertical_fraction = row.fraction;
  // The ink's centre relative to the anchor's whole row: ink at 14.5 and an anchor at 12.25 give
  // 2.5. amm_row_offset compares these values between samples.
  measured->centroid_row = ink.row().fraction + static_cast<float>(ink.row().pixel - row.pixel);
  // At the last column the second anchor stays inside the image and equals the first.
  set_images(*measured, image, {column.pixel, row.pixel}, std::min(column.pixel + 1, width - 1));
  return measured;
}

// Unlike amm_measure_bl this needs no line and always gives an image.
std::unique_ptr<AMM_IMAGE> amm_measure_cog(const ClassifierInput& input) {
  const PIXELS& image = *input.image;
  const InkPlaces ink(image);
  const auto place = [](const Place& of_ink, int size) { return amm_cog_moments ? of_ink : Place(size * 0.5); };
  const Place column = place(ink.column(), image.x_size());
  const Place row = place(ink.row(), image.y_size());
  auto measured = new_image(input);
  measured->width = static_cast<float>(image.x_size());
  measured->height = static_cast<float>(image.y_size());
  // Width and height become the ink's spread here, so the size check of prototypes then compares
  // spreads rather than extents.
  if (amm_cog_moments) {
    InkSpread x_spread, y_spread;
    for (int y = 0; y < image.y_size(); ++y) {
      for (int i = 0; i < words_in_row(image); ++i) {
        // Takes the black pixels from the right: the lowest set bit gives the column, and `ink &=
        // ink - 1` clears it.
        for (uint32_t ink = row_word(image.image_data(0, y), i) & pixels_of_word(image, i); ink != 0; ink &= ink - 1) {
          x_spread.add(32 * i + 31 - std::countr_zero(ink));
          y_spread.add(y);
        }
      }
    }
    measured->width = x_spread.deviation();
    measured->height = y_spread.deviation();
  }
  measured->horizontal_fraction = column.fraction;
  measured->vertical_fraction = row.fraction;
  set_images(*measured, image, {column.pixel, row.pixel}, column.pixel + 1);
  return measured;
}

}  // namespace tevk
