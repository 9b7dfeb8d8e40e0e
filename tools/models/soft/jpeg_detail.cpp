/*
 * Repeats the lossy step of JPEG on a grey image, in place and without making a file. Each square
 * of 8 by 8 pixels is turned into strengths of cosine waves, these are rounded to multiples of a
 * step that grows as quality falls, and the result is turned back into pixels.
 */
#include "tools/models/soft/jpeg_detail.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace tevk {
namespace {

constexpr int kSide = 8;  // of the squares that an image is cut into
using Square = std::array<std::array<float, kSide>, kSide>;

/// How finely each wave is kept at quality 50, by the annex of the JPEG standard that nearly all programs follow.
constexpr int kSteps[kSide][kSide] = {{16, 11, 10, 16, 24, 40, 51, 61},     {12, 12, 14, 19, 26, 58, 60, 55},
                                      {14, 13, 16, 24, 40, 57, 69, 56},     {14, 17, 22, 29, 51, 87, 80, 62},
                                      {18, 22, 37, 56, 68, 109, 103, 77},   {24, 35, 55, 64, 81, 104, 113, 92},
                                      {49, 64, 78, 87, 103, 121, 120, 101}, {72, 92, 95, 98, 112, 100, 103, 99}};

/// A row for each wave.
Square cosine_waves() {
  // The factors give each row a length of 1, with the rows at right angles to each other, so the
  // transposed square undoes the transform.
  Square waves;
  for (int wave = 0; wave < kSide; ++wave)
    for (int x = 0; x < kSide; ++x)
      waves[wave][x] = static_cast<float>((wave == 0 ? std::numbers::sqrt2 / 4 : 0.5) *
                                          std::cos((2 * x + 1) * wave * std::numbers::pi / (2 * kSide)));
  return waves;
}

Square transposed(const Square& square) {
  Square turned;
  for (int y = 0; y < kSide; ++y)
    for (int x = 0; x < kSide; ++x) turned[x][y] = square[y][x];
  return turned;
}

Square product(const Square& left, const Square& right) {
  // Must start at zero, as the loops add to it.
  Square result{};
  for (int y = 0; y < kSide; ++y)
    for (int i = 0; i < kSide; ++i)
      for (int x = 0; x < kSide; ++x) result[y][x] += left[y][i] * right[i][x];
  return result;
}

}  // namespace

void lose_jpeg_detail(CImage& grey, int quality) {
  // Made once, at the first call, even if several threads call at the same time.
  static const Square kWaves = cosine_waves(), kPixels = transposed(kWaves);
  // Quality 25 gives 200 percent, 50 gives 100 and 90 gives 20. Quality 0 would divide by zero.
  const int percent = quality < 50 ? 5000 / quality : 200 - 2 * quality;
  // Only whole squares are changed; a remainder of up to 7 pixels at the right and bottom stays as
  // it was.
  for (int top = 0; top + kSide <= grey.y_size(); top += kSide)
    for (int left = 0; left + kSide <= grey.x_size(); left += kSide) {
      Square square;
      for (int y = 0; y < kSide; ++y) std::copy_n(grey.row(top + y) + left, kSide, square[y].begin());
      square = product(product(kWaves, square), kPixels);
      for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x) {
          // At 200 percent a table value of 16 becomes 32, and a strength of 45 is rounded to 32.
          // Quality 100 makes the percentage 0, where the lower limit of 1 prevents a division by
          // zero.
          const auto step = static_cast<float>(std::clamp((kSteps[y][x] * percent + 50) / 100, 1, 255));
          square[y][x] = step * std::round(square[y][x] / step);
        }
      square = product(product(kPixels, square), kWaves);
      // Rounded waves can add up to less than 0 or more than 255, which would wrap around in a
      // byte without the limits.
      for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x)
          grey.row(top + y)[left + x] = static_cast<uint8_t>(std::clamp(std::lround(square[y][x]), 0L, 255L));
    }
}

}  // namespace tevk
