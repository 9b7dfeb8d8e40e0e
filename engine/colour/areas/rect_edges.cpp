#include "engine/colour/areas/rect_edges.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "host/image/depth.h"

namespace tevk {
namespace {

/// The first and last of the values around a place that lie as near to its value.
std::pair<int, int> value_plateau(std::span<const int> values, int place, int tolerance) {
  const auto is_alike = [&](int i) { return std::abs(values[i] - values[place]) <= tolerance; };
  int low = place, high = place;
  while (low > 0 && is_alike(low - 1)) --low;
  while (high + 1 < std::ssize(values) && is_alike(high + 1)) ++high;
  return {low, high};
}

/// Lines that run along a side of a box, one beside the other. `across` is the axis that the side moves along.
class SideLines {
 public:
  SideLines(const CImage& image, Axis across, int from, int to)
      : image_(image), across_(across), from_(from), to_(to) {}

  void add(int place, RGB8 colour) {
    int difference = 0, light = 0;
    for (int i = from_; i <= to_; ++i) {
      const uint8_t* rgb = across_ == Axis::horizontal ? image_.row(i) + 3 * place : image_.row(place) + 3 * i;
      difference += std::abs(rgb[0] - colour.red) + std::abs(rgb[1] - colour.green) + std::abs(rgb[2] - colour.blue);
      light += kRedWeight * rgb[0] + kGreenWeight * rgb[1] + kBlueWeight * rgb[2];
    }
    differences_.push_back(difference / (to_ - from_ + 1));
    brightness_.push_back(light / ((to_ - from_ + 1) * 256));
  }
  std::optional<int> colour_edge() const;

 private:
  const CImage& image_;
  Axis across_;
  int from_, to_;
  std::vector<int> differences_;  // mean difference from the colour, the channels added up
  std::vector<int> brightness_;
};

/// Which line is the edge of the colour; none when no line stands out.
std::optional<int> SideLines::colour_edge() const {
  constexpr int kClear = 30, kContrast = 20;
  const int count = static_cast<int>(differences_.size());
  const int farthest = static_cast<int>(std::ranges::max_element(differences_) - differences_.begin());
  int before = farthest, behind = farthest;
  for (int i = farthest; i >= 0; --i) {
    if (differences_[i] < differences_[before]) before = i;
  }
  for (int i = farthest; i < count; ++i) {
    if (differences_[i] < differences_[behind]) behind = i;
  }
  const auto rise = [&](int i) { return differences_[farthest] - differences_[i]; };
  if (std::max(rise(before), rise(behind)) < kClear) return {};
  const int nearest = rise(before) >= kClear ? before : behind;
  // The lines that have the colour as well as this one.
  const auto [low, high] = value_plateau(differences_, nearest, rise(nearest) / 10);
  if (low == 0) return high;
  if (high + 1 == count) return low;
  if (high >= low + 2 && std::abs(brightness_[high] - brightness_[low]) > kContrast) {
    const int middle = (brightness_[low] + brightness_[high]) / 2;
    const bool is_light = brightness_[low] > middle;
    int change = low;
    while (change < high && (brightness_[change] > middle) == is_light) ++change;
    if (change < high) return change;
  }
  return (low + high) / 2;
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
  SideLines lines(image, across, from, to);
  for (int place = first; place < end; ++place) lines.add(place, colour);
  const std::optional<int> edge = lines.colour_edge();
  return edge ? first + *edge + is_far : side;
}

}  // namespace

I2BOX fit_sides_to_colour(const I2BOX& box, const CImage& image, RGB8 colour) {
  I2BOX fitted = box;
  fitted.top = to_coordinate(fitted_side(fitted, image, colour, Axis::vertical, false));
  fitted.bottom = to_coordinate(fitted_side(fitted, image, colour, Axis::vertical, true));
  fitted.left = to_coordinate(fitted_side(fitted, image, colour, Axis::horizontal, false));
  fitted.right = to_coordinate(fitted_side(fitted, image, colour, Axis::horizontal, true));
  return fitted;
}

}  // namespace tevk
