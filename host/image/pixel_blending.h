#pragma once
// Pixels in the place between others, for images that are enlarged or tilted.
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace tevk {

/// What four neighbouring pixels have to do with a place between the second and the third, in 64ths.
struct Blend {
  int first = 0;  // of the four; may lie outside the image
  std::array<int8_t, 4> weights{};
};

/// The weights for a place so far behind the second pixel. They sharpen a little: strokes mustn't grow faint.
std::array<int8_t, 4> cubic_weights(double behind);

/// So many pixels are read at a time: rows need room up to a multiple of them.
constexpr int kBlendedAtOnce = 16;

/// Blends four rows into one.
void blend_rows(const std::array<const uint8_t*, 4>& rows, const std::array<int8_t, 4>& weights, uint8_t* to,
                int width);

/// Places on an image, one step apart, in fractions of pixels.
struct PixelPath {
  static constexpr int kPlaceBits = 20;
  int64_t x, y, x_step, y_step;
};

/// Blends the sixteen pixels around each place of a path. Another row has to follow below these.
template <int kBytes>
void blend_path(const uint8_t* pixels, std::ptrdiff_t bytes_per_line, PixelPath path, std::span<uint8_t> to);

/// Blends the pixels of rows into longer ones.
class ColumnBlender {
 public:
  explicit ColumnBlender(const std::vector<Blend>& columns);
  /// Behind the last pixel that counts, the row needs room for `kBlendedAtOnce` others.
  void blend(const uint8_t* row, uint8_t* to) const;

 private:
  /// What eight pixels are made of lies within sixteen.
  struct Eight {
    int first;
    std::array<uint8_t, 32> places;  // of the four for each, from the first on
    std::array<int8_t, 32> weights;
  };

  int width_;
  std::vector<Eight> eights_;
};

}  // namespace tevk
