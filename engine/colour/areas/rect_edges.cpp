// Where the colour of a box ends.
#include <algorithm>
#include <cstdlib>

#include "engine/colour/areas/fitted_rects.h"
#include "engine/model/outlines/axis.h"
#include "host/image/depth.h"

namespace tevk {
namespace {

/// Lines that run along a side of a box, one beside the other.
struct SideLines {
  std::vector<int> differences;  // mean difference from a colour, the channels added up
  std::vector<int> brightness;
};

/// `across` is the axis that the side moves along.
void add_line(SideLines& lines, const CImage& image, Axis across, int place, int from, int to, RGB8 colour) {
  int difference = 0, light = 0;
  for (int i = from; i <= to; ++i) {
    const uint8_t* rgb = across == Axis::horizontal ? image.row(i) + 3 * place : image.row(place) + 3 * i;
    difference += std::abs(rgb[0] - colour.red) + std::abs(rgb[1] - colour.green) + std::abs(rgb[2] - colour.blue);
    light += kRedWeight * rgb[0] + kGreenWeight * rgb[1] + kBlueWeight * rgb[2];
  }
  lines.differences.push_back(difference / (to - from + 1));
  lines.brightness.push_back(light / ((to - from + 1) * 256));
}

/// Where a side moves to. The far sides lie behind their last pixel.
int fitted_side(const I2BOX& box, const CImage& image, RGB8 colour, Axis across, bool is_far) {
  constexpr int kReach = 4, kCorner = 5;
  const Axis along = cross_axis(across);
  const int size = across == Axis::horizontal ? image.x_size() : image.y_size();
  const int length = across == Axis::horizontal ? image.y_size() : image.x_size();
  const int side = is_far ? high_side(box, across) : low_side(box, across);
  const int from = std::max(low_side(box, along) + kCorner, 0),
            to = std::min(high_side(box, along) - kCorner, length - 1);
  const int first = std::max(side - kReach, 0), end = std::min(side + kReach, size);
  if (from > to || first >= end) return side;
  SideLines lines;
  for (int place = first; place < end; ++place) add_line(lines, image, across, place, from, to, colour);
  const std::optional<int> edge = find_colour_edge(lines.differences, lines.brightness);
  return edge ? first + *edge + is_far : side;
}

}  // namespace

std::optional<int> find_colour_edge(std::span<const int> differences, std::span<const int> brightness) {
  constexpr int kClear = 30, kContrast = 20;
  const int count = static_cast<int>(differences.size());
  const int farthest = static_cast<int>(std::ranges::max_element(differences) - differences.begin());
  int before = farthest, behind = farthest;
  for (int i = farthest; i >= 0; --i) {
    if (differences[i] < differences[before]) before = i;
  }
  for (int i = farthest; i < count; ++i) {
    if (differences[i] < differences[behind]) behind = i;
  }
  const auto rise = [&](int i) { return differences[farthest] - differences[i]; };
  if (std::max(rise(before), rise(behind)) < kClear) return {};
  const int nearest = rise(before) >= kClear ? before : behind;
  // The lines that have the colour as well as this one.
  const auto is_alike = [&](int i) { return std::abs(differences[i] - differences[nearest]) <= rise(nearest) / 10; };
  int low = nearest, high = nearest;
  while (low > 0 && is_alike(low - 1)) --low;
  while (high + 1 < count && is_alike(high + 1)) ++high;
  if (low == 0) return high;
  if (high + 1 == count) return low;
  if (high >= low + 2 && std::abs(brightness[high] - brightness[low]) > kContrast) {
    const int middle = (brightness[low] + brightness[high]) / 2;
    const bool is_light = brightness[low] > middle;
    int change = low;
    while (change < high && (brightness[change] > middle) == is_light) ++change;
    if (change < high) return change;
  }
  return (low + high) / 2;
}

I2BOX fit_sides_to_colour(const I2BOX& box, const CImage& image, RGB8 colour) {
  I2BOX fitted = box;
  fitted.top = to_coordinate(fitted_side(fitted, image, colour, Axis::vertical, false));
  fitted.bottom = to_coordinate(fitted_side(fitted, image, colour, Axis::vertical, true));
  fitted.left = to_coordinate(fitted_side(fitted, image, colour, Axis::horizontal, false));
  fitted.right = to_coordinate(fitted_side(fitted, image, colour, Axis::horizontal, true));
  return fitted;
}

}  // namespace tevk
