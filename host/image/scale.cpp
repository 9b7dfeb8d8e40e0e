/*
 * Copies images at other sizes. GetImageArea chooses the way by bits and mode: ink of unchanged
 * size is copied, ink shrunk to a mean is counted, other ink goes through grey, and the rest is
 * picked or joined from the pixels that fall into a cell. Cells have whole-number borders that
 * neighbours share, so that shrinking neither skips nor repeats a pixel when joining. halved and
 * enlarged go their own ways, one joining words of ink, the other blending rows first and then
 * columns.
 */
#include "host/image/scale.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <span>
#include <vector>

#include "host/image/bands.h"
#include "host/image/bit_rows.h"
#include "host/image/depth.h"
#include "host/image/pixel_blending.h"

namespace tevk {
namespace {

/// Fax machines make pixels twice as high as wide; up to this ratio letters keep their shapes.
constexpr double kSquarePixel = 1.3;
/// A file that claims more is wrong.
constexpr int kLongestPixel = 4;

// How pixels are joined to one, two by two, and what becomes of the result when so many were joined.
constexpr auto darker = [](int a, int b) { return std::min(a, b); };
constexpr auto lighter = [](int a, int b) { return std::max(a, b); };
// Built from a count like MeanOf, so that stretch can use either; the darkest or lightest value
// doesn't depend on it.
struct AsItIs {
  explicit AsItIs(int /*count*/) {}
  int operator()(int value) const { return value; }
};
/// Divides by a multiplication, which takes less time.
class MeanOf {
 public:
  // The one added makes up for the share being rounded down: without it, three pixels of 100 would
  // give 99 for 300 / 3. A sum is at most 255 times the count, so the product stays near 255 times
  // 2 to the power of 54, which 64 bits hold.
  explicit MeanOf(int count) : share_((uint64_t{1} << kBits) / count + 1) {}
  int operator()(int sum) const { return static_cast<int>(sum * share_ >> kBits); }

 private:
  static constexpr int kBits = 54;
  uint64_t share_;
};

/// 16 pixels of two rows of 32.
uint32_t halved_pixels(uint32_t upper, uint32_t lower) {
  // Each pair is decided in its left pixel.
  const uint32_t right_upper = upper << 1;
  const uint32_t right_lower = lower << 1;
  // Ink stays where at least two of the four pixels have it: both above, both below, or one in
  // each row.
  uint32_t ink = (upper & right_upper) | (lower & right_lower) | ((upper | right_upper) & (lower | right_lower));
  // The 16 results lie in every other bit. Each step closes the gaps between groups twice as long,
  // from single bits to eights, and keeps their order.
  ink = ink >> 1 & 0x55555555;
  ink = (ink | ink >> 1) & 0x33333333;
  ink = (ink | ink >> 2) & 0x0F0F0F0F;
  ink = (ink | ink >> 4) & 0x00FF00FF;
  return (ink | ink >> 8) & 0xFFFF;
}

/// The pixel of the source that one of the target begins with.
int border(int i, int length, int cells) { return static_cast<int>(int64_t{i} * length / cells); }

/// Takes the first of the pixels that fall into one.
template <int kBytes>
void pick_pixels(const CImage& source, const tagRECT& area, CImage& target) {
  std::vector<int> columns(target.x_size());
  for (int x = 0; x < target.x_size(); ++x) {
    columns[x] = (area.left + border(x, area.width(), target.x_size())) * kBytes;
  }
  for (int y = 0, last = -1; y < target.y_size(); ++y) {
    const int row = area.top + border(y, area.height(), target.y_size());
    uint8_t* to = target.row(y);
    // In an enlarged copy several rows share one of the source: 3 rows made into 6 come from 0, 0,
    // 1, 1, 2, 2, and a repeated one is copied from the row above.
    if (row == last) {
      std::copy_n(target.row(y - 1), target.bytes_per_line(), to);
      continue;
    }
    last = row;
    const uint8_t* const line = source.row(row);
    for (const int column : columns) {
      std::memcpy(to, line + column, kBytes);
      to += kBytes;
    }
  }
}

/// Joins all bytes of a channel that fall into one pixel of the target. Every pixel gets at least one.
template <class Finish, int kBytes, class Join>
void stretch(const CImage& source, const tagRECT& area, CImage& target, Join join) {
  // Cells differ in width by one pixel at most: 10 pixels in 4 cells have the borders 0, 2, 5, 7,
  // 10, so the widths are 2, 3, 2, 3 and the narrowest is 2. When enlarging, all are 1.
  const int width = target.x_size(), narrowest = std::max(area.width() / width, 1);
  std::vector<int> borders(width + 1);
  for (int x = 0; x <= width; ++x) borders[x] = border(x, area.width(), width);
  // Joins the rows of a cell downwards into one line first, then the pixels of that line across.
  // The line holds ints, as sums outgrow a byte.
  const auto stretch_row = [&](int y, std::vector<int>& column) {
    const int top = border(y, area.height(), target.y_size());
    const int bottom = std::max(border(y + 1, area.height(), target.y_size()), top + 1);
    const uint8_t* line = source.row(area.top + top) + area.left * kBytes;
    std::copy_n(line, column.size(), column.begin());
    for (int next = top + 1; next < bottom; ++next) {
      line += source.bytes_per_line();
      std::transform(column.begin(), column.end(), line, column.begin(), join);
    }
    // One for either width of a cell, so that the division is done twice for a row and not for
    // each pixel.
    const std::array finishes = {Finish(narrowest * (bottom - top)), Finish((narrowest + 1) * (bottom - top))};
    uint8_t* to = target.row(y);
    for (int x = 0; x < width; ++x) {
      const int left = borders[x], right = std::max(borders[x + 1], left + 1);
      const Finish& finish = finishes[right - left - narrowest];
      for (int channel = 0; channel < kBytes; ++channel) {
        int value = column[left * kBytes + channel];
        for (int next = left + 1; next < right; ++next) value = join(value, column[next * kBytes + channel]);
        *to++ = static_cast<uint8_t>(finish(value));
      }
    }
  };
  for_bands(target.y_size(), [&](int first, int end) {
    std::vector<int> column(area.width() * kBytes);
    for (int y = first; y < end; ++y) stretch_row(y, column);
  });
}
template <class Finish, class Join>
void stretch(const CImage& source, const tagRECT& area, CImage& target, Join join) {
  source.bits_per_pixel() == 24 ? stretch<Finish, 3>(source, area, target, join)
                                : stretch<Finish, 1>(source, area, target, join);
}

/// The grey of a smaller copy, by the ink that falls into each of its pixels.
void shrink_ink(const CImage& ink, const tagRECT& area, CImage& target) {
  // One more counter than there are cells takes the ink beside the area, which spares a test for
  // each pixel. The target mustn't be larger than the area, or a cell could have no pixels to
  // divide by.
  const int outside = target.x_size();
  std::vector<int> cells(ink.bytes_per_line() * 8, outside), counts(outside + 1), widths;
  for (int x = 0; x < outside; ++x) {
    const int left = border(x, area.width(), outside), right = border(x + 1, area.width(), outside);
    std::fill(&cells[area.left] + left, &cells[area.left] + right, x);
    widths.push_back(right - left);
  }
  for (int y = 0; y < target.y_size(); ++y) {
    const int top = border(y, area.height(), target.y_size()), bottom = border(y + 1, area.height(), target.y_size());
    std::ranges::fill(counts, 0);
    for (int row = top; row < bottom; ++row) {
      for_ink(ink.row(area.top + row), ink.bytes_per_line() / 4, [&](int x) { ++counts[cells[x]]; });
    }
    for (int x = 0; x < outside; ++x) {
      const int pixels = widths[x] * (bottom - top);
      // A cell of two by two pixels with one of ink gives 255 * 3 / 4 = 191.
      target.row(y)[x] = static_cast<uint8_t>(int64_t{255} * (pixels - counts[x]) / pixels);
    }
  }
}

/// The places of the target's pixels along one axis of the source.
std::vector<Blend> blends(int source, int target) {
  std::vector<Blend> all(target);
  for (int i = 0; i < target; ++i) {
    // Centres are matched, hence the halves. Doubling puts target pixel 0 at -0.25: floor gives
    // -1, the four begin at -2 and the weights are those for 0.75 behind. A plain cast would round
    // to 0 instead.
    const double place = (i + 0.5) * source / target - 0.5;
    const int before = static_cast<int>(std::floor(place));
    all[i] = {before - 1, cubic_weights(place - before)};
  }
  return all;
}

}  // namespace

CImage halved(const CImage& ink) {
  CImage half((ink.x_size() + 1) / 2, (ink.y_size() + 1) / 2, 1, ink.x_resolution() / 2, ink.y_resolution() / 2);
  const int words = ink.bytes_per_line() / 4;
  for (int y = 0; y < half.y_size(); ++y) {
    const uint8_t* upper = ink.row(2 * y);
    // An odd last row is paired with itself, so a single pixel of ink there counts twice and
    // stays.
    const uint8_t* lower = ink.row(std::min(2 * y + 1, ink.y_size() - 1));
    const auto half_word = [=](int i) {
      return i < words ? halved_pixels(row_word(upper, i), row_word(lower, i)) : uint32_t{0};
    };
    // Two words of the source make one; the first goes to the upper half, which holds the left
    // pixels. A missing second word counts as white.
    for (int i = 0; 2 * i < words; ++i) set_row_word(half.row(y), i, half_word(2 * i) << 16 | half_word(2 * i + 1));
  }
  return half;
}

CImage enlarged(const CImage& grey, double factor) {
  const int width = static_cast<int>(std::lround(grey.x_size() * factor));
  const int height = static_cast<int>(std::lround(grey.y_size() * factor));
  CImage result = CImage::unwritten(width, height, 8, static_cast<int>(std::lround(grey.x_resolution() * factor)),
                                    static_cast<int>(std::lround(grey.y_resolution() * factor)));
  const ColumnBlender columns(blends(grey.x_size(), width));
  const std::vector<Blend> rows = blends(grey.y_size(), height);
  constexpr int kMargin = 3;
  // Rounded up to whole blocks: 100 pixels need 112 bytes.
  const std::size_t room = (grey.x_size() + kBlendedAtOnce - 1) / kBlendedAtOnce * kBlendedAtOnce;
  // The end of the image once more, with room behind it.
  const std::span<const uint8_t> pixels = grey.data();
  const std::span<const uint8_t> end = pixels.last(std::min(pixels.size(), room));
  std::vector<uint8_t> last(end.begin(), end.end());
  last.resize(2 * room);
  for_bands(height, [&](int first_row, int end_row) {
    std::vector<uint8_t> line(room + kBlendedAtOnce + 2 * kMargin);
    uint8_t* const start = &line[kMargin];
    for (int y = first_row; y < end_row; ++y) {
      std::array<const uint8_t*, 4> from;
      for (int k = 0; k < 4; ++k) {
        const int row = std::clamp(rows[y].first + k, 0, grey.y_size() - 1);
        // What is left from this row to the end of the image. Of 10 rows of 100 bytes, the last
        // has 100, less than the 112 needed, so it's read from the copy at 112 - 100 = 12; the one
        // before has 200 and is read in place.
        const std::size_t left = pixels.size() - std::size_t{1} * row * grey.bytes_per_line();
        from[k] = left >= room ? grey.row(row) : &last[end.size() - left];
      }
      blend_rows(from, rows[y].weights, start, grey.x_size());
      // When enlarging, the four for a pixel can begin two before the row and end two behind it,
      // so the edge pixels are repeated there.
      std::fill_n(start - kMargin, kMargin, start[0]);
      std::fill_n(start + grey.x_size(), kMargin, start[grey.x_size() - 1]);
      columns.blend(start, result.row(y));
    }
  });
  return result;
}

CImage with_square_pixels(CImage scan) {
  const int finer = std::max(scan.x_resolution(), scan.y_resolution());
  const int coarser = std::min(scan.x_resolution(), scan.y_resolution());
  const int width = scan.x_size() * finer / scan.x_resolution();
  const int height = scan.y_size() * finer / scan.y_resolution();
  // 200 by 100 dots per inch is a ratio of 2, so 1000 by 700 pixels become 1000 by 1400; 150 by
  // 120 is only 1.25 and stays as it is.
  if (finer <= kSquarePixel * coarser || finer > kLongestPixel * coarser) return scan;
  if (std::max(width, height) > kMaxImageSide) return scan;
  return GetImageArea(scan, {}, I2COORD(width, height));
}

CImage GetImageArea(const CImage& source, std::optional<tagRECT> area, std::optional<I2COORD> size, StretchMode mode) {
  const tagRECT from = source.clip(area.value_or(tagRECT{0, 0, source.x_size(), source.y_size()}));
  if (from.is_empty()) return {};
  const I2COORD to = size.value_or(I2COORD(from.width(), from.height()));
  const int x_resolution = source.x_resolution() * to.x / from.width();
  const int y_resolution = source.y_resolution() * to.y / from.height();
  if (source.bits_per_pixel() == 1) {
    if (to == I2COORD(from.width(), from.height()) && mode != StretchMode::area_mean) {
      if (to == I2COORD(source.x_size(), source.y_size())) return source;
      CImage copy(to.x, to.y, 1, source.x_resolution(), source.y_resolution());
      copy.CopyRect({0, 0}, source, from);
      return copy;
    }
    // The ink can be counted straight from the bits here. A target larger in either direction goes
    // through grey, where a cell gets at least one pixel.
    if (mode == StretchMode::area_mean && to.x <= from.width() && to.y <= from.height()) {
      CImage target = CImage::unwritten(to.x, to.y, 8, x_resolution, y_resolution);
      shrink_ink(source, from, target);
      return target;
    }
    const CImage grey = GetImageArea(to_grey(source), from, to, mode);
    // A mean stays grey, while the other modes return 1 bit like the source.
    return mode == StretchMode::area_mean ? grey : ImageCutThreshold(grey, 128);
  }
  // Palette pixels are indexes, and the lower or the mean of two says nothing about their colours.
  // Picking moves them unchanged, so there the palette can stay.
  if (source.IsPalette() && mode != StretchMode::nearest) return GetImageArea(to_colour(source), from, to, mode);
  CImage target = CImage::unwritten(to.x, to.y, source.bits_per_pixel(), x_resolution, y_resolution);
  if (const Palette* palette = source.palette()) target.SetPalette(*palette);
  switch (mode) {
    case StretchMode::nearest:
      source.bits_per_pixel() == 24 ? pick_pixels<3>(source, from, target) : pick_pixels<1>(source, from, target);
      break;
    case StretchMode::darkest:
      stretch<AsItIs>(source, from, target, darker);
      break;
    case StretchMode::lightest:
      stretch<AsItIs>(source, from, target, lighter);
      break;
    case StretchMode::area_mean:
      stretch<MeanOf>(source, from, target, std::plus<int>());
      break;
  }
  return target;
}

}  // namespace tevk
