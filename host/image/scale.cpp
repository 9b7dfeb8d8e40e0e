#include "host/image/scale.h"

#include <algorithm>
#include <vector>

#include "host/image/depth.h"

namespace tevk {
namespace {

/// Below this resolution, in dots per inch, the thin strokes of small print are thinner than a pixel.
constexpr int kLeastReadingResolution = 180;

/// Fax machines make pixels twice as high as wide; up to this ratio letters keep their shapes.
constexpr double kSquarePixel = 1.3;

// How pixels are joined to one, two by two, and what becomes of the result when so many were joined.
constexpr auto first = [](int a, int) { return a; };
constexpr auto darker = [](int a, int b) { return std::min(a, b); };
constexpr auto lighter = [](int a, int b) { return std::max(a, b); };
constexpr auto as_it_is = [](int value, int) { return value; };
constexpr auto mean_of = [](int sum, int count) { return sum / count; };

/// Joins all bytes of a channel that fall into one pixel of the target. Every pixel gets at least one.
template <class Join, class Finish>
void stretch(const CImage& source, const tagRECT& area, CImage& target, Join join, Finish finish) {
  const int bytes = source.bits_per_pixel() / 8;
  const auto border = [](int i, int length, int cells) { return static_cast<int>(int64_t{i} * length / cells); };
  std::vector<int> column(area.width() * bytes);
  for (int y = 0; y < target.y_size(); ++y) {
    const int top = border(y, area.height(), target.y_size());
    const int bottom = std::max(border(y + 1, area.height(), target.y_size()), top + 1);
    const uint8_t* line = source.row(area.top + top) + area.left * bytes;
    std::copy_n(line, column.size(), column.begin());
    for (int next = top + 1; next < bottom; ++next) {
      line += source.bytes_per_line();
      for (std::size_t i = 0; i < column.size(); ++i) column[i] = join(column[i], line[i]);
    }
    uint8_t* to = target.row(y);
    for (int x = 0; x < target.x_size(); ++x) {
      const int left = border(x, area.width(), target.x_size());
      const int right = std::max(border(x + 1, area.width(), target.x_size()), left + 1);
      for (int channel = 0; channel < bytes; ++channel) {
        int value = column[left * bytes + channel];
        for (int next = left + 1; next < right; ++next) value = join(value, column[next * bytes + channel]);
        *to++ = static_cast<uint8_t>(finish(value, (right - left) * (bottom - top)));
      }
    }
  }
}

/// Joins four pixels in a row to one that lies a quarter of a pixel before the third, or behind the second when they
/// are given in reverse. The cubic weights, in 128ths, sharpen a little: strokes mustn't grow faint.
uint8_t between(int a, int b, int c, int d) {
  const int sum = -10 * a + 40 * b + 122 * c - 24 * d + 64;
  return static_cast<uint8_t>(std::clamp(sum / 128, 0, 255));
}

/// Each pixel becomes two by two. The last ones on each side are repeated to have neighbours.
CImage doubled(const CImage& image) {
  constexpr int kReach = 2;
  const int bytes = image.bits_per_pixel() / 8;
  CImage result(2 * image.x_size(), 2 * image.y_size(), image.bits_per_pixel(), 2 * image.x_resolution(),
                2 * image.y_resolution());
  std::vector<uint8_t> line(image.bytes_per_line() + 2 * kReach * bytes);
  uint8_t* const start = &line[kReach * bytes];
  uint8_t* const end = start + image.bytes_per_line();
  for (int y = 0; y < result.y_size(); ++y) {
    const int towards = y % 2 ? 1 : -1;  // the neighbour that is nearer
    const auto row = [&](int away) { return image.row(std::clamp(y / 2 + away * towards, 0, image.y_size() - 1)); };
    const uint8_t *far = row(2), *near = row(1), *own = row(0), *behind = row(-1);
    for (int i = 0; i < image.bytes_per_line(); ++i) start[i] = between(far[i], near[i], own[i], behind[i]);
    for (int i = 0; i < kReach * bytes; ++i) {
      start[-1 - i] = start[bytes - 1 - i % bytes];
      end[i] = end[i % bytes - bytes];
    }
    uint8_t* to = result.row(y);
    for (const uint8_t* from = start; from < end; from += bytes, to += 2 * bytes) {
      for (int i = 0; i < bytes; ++i) {
        const uint8_t* at = from + i;
        to[i] = between(at[-2 * bytes], at[-bytes], at[0], at[bytes]);
        to[i + bytes] = between(at[2 * bytes], at[bytes], at[0], at[-bytes]);
      }
    }
  }
  return result;
}

CImage with_square_pixels(CImage scan) {
  const int finer = std::max(scan.x_resolution(), scan.y_resolution());
  const int width = scan.x_size() * finer / scan.x_resolution();
  const int height = scan.y_size() * finer / scan.y_resolution();
  if (finer <= kSquarePixel * std::min(scan.x_resolution(), scan.y_resolution())) return scan;
  if (std::max(width, height) > kMaxImageSide) return scan;
  return GetImageArea(scan, {}, I2COORD(width, height));
}

}  // namespace

CImage GetImageArea(const CImage& source, std::optional<tagRECT> area, std::optional<I2COORD> size, StretchMode mode) {
  const tagRECT from = source.clip(area.value_or(tagRECT{0, 0, source.x_size(), source.y_size()}));
  if (from.is_empty()) return {};
  const I2COORD to = size.value_or(I2COORD(from.width(), from.height()));
  if (source.bits_per_pixel() == 1) {
    if (to == I2COORD(from.width(), from.height()) && mode != StretchMode::area_mean) {
      CImage copy(to.x, to.y, 1, source.x_resolution(), source.y_resolution());
      copy.CopyRect({0, 0}, source, from);
      return copy;
    }
    const CImage grey = GetImageArea(to_grey(source), from, to, mode);
    return mode == StretchMode::area_mean ? grey : ImageCutThreshold(grey, 128);
  }
  if (source.IsPalette() && mode != StretchMode::nearest) return GetImageArea(to_colour(source), from, to, mode);
  CImage target(to.x, to.y, source.bits_per_pixel(), source.x_resolution() * to.x / from.width(),
                source.y_resolution() * to.y / from.height());
  if (const Palette* palette = source.palette()) target.SetPalette(*palette);
  switch (mode) {
    case StretchMode::nearest:
      stretch(source, from, target, first, as_it_is);
      break;
    case StretchMode::darkest:
      stretch(source, from, target, darker, as_it_is);
      break;
    case StretchMode::lightest:
      stretch(source, from, target, lighter, as_it_is);
      break;
    case StretchMode::area_mean:
      stretch(source, from, target, std::plus<int>(), mean_of);
      break;
  }
  return target;
}

CImage enlarged_for_reading(CImage scan) {
  scan = with_square_pixels(std::move(scan));
  if (scan.bits_per_pixel() == 1 || scan.is_empty()) return scan;
  if (scan.IsPalette()) scan = to_colour(scan);
  while (std::min(scan.x_resolution(), scan.y_resolution()) < kLeastReadingResolution &&
         2 * std::max(scan.x_size(), scan.y_size()) <= kMaxImageSide) {
    scan = doubled(scan);
  }
  return scan;
}

}  // namespace tevk
