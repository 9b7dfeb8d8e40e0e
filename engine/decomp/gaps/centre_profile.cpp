/*
 * Counts how many group centres fall near each pixel along an axis and finds the sharp peaks in
 * such a profile. A region shorter than 600 pixels along the axis gives an empty profile, and an
 * empty profile gives no peaks.
 */
#include "engine/decomp/gaps/centre_profile.h"

#include <algorithm>
#include <cmath>

#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"

namespace tevk {

std::vector<int> group_centre_profile(const POLY_REGN& region, Axis axis, int slope, int resolution) {
  constexpr int kLeastExtent = 600;  // pixels
  const int length = extent(region.box, axis);
  if (length < kLeastExtent) return {};
  const bool is_vertical = axis == Axis::vertical;
  // At a slope of 20, a centre 1000 pixels along the other axis moves by 20, so that columns on a
  // slanted page still fall on one place.
  const double shift = (is_vertical ? -slope : slope) / 1000.0;
  const int width = std::clamp(resolution / 60, 3, 12);
  std::vector<int> profile(length);
  for (const CHAR_GROUP* group : region.groups) {
    if (group->flags.has(GroupFlag::vertical_text) != is_vertical) continue;
    const I2COORD centre = group->box.centre();
    const auto place = static_cast<int>(std::lround(along(centre, axis) + shift * along(centre, cross_axis(axis))));
    // At a resolution of 300 the width is 5, so a centre at place 100 of the profile counts for 98
    // to 102.
    const int first = place - low_side(region.box, axis) - width / 2;
    for (int i = std::max(first, 0); i < std::min(first + width, length); ++i) ++profile[i];
  }
  return profile;
}

std::vector<int> find_profile_peaks(std::span<const int> profile, std::size_t most) {
  constexpr int kLeastPeak = 4;
  constexpr int kRise = 3;  // times
  constexpr int kLeastSpan = 3;
  const int count = static_cast<int>(profile.size());
  std::vector<int> peaks;
  int lowest = count > 0 ? profile[0] : 0;  // since the last peak
  for (int i = 1; i < count - 1 && peaks.size() < most; ++i) {
    const int value = profile[i];
    lowest = std::min(lowest, value);
    // On a level top only the last place can pass, as the next one has to be lower.
    if (value < kLeastPeak || profile[i + 1] >= value || kRise * lowest >= value) continue;
    // The way to either side leads down to the foot of the peak without a higher place on it.
    const auto foot = [&](int step) {
      // In 1, 3, 6, 3, 1 the walk from the 6 passes the 3s, as three times 3 is still 6 or more,
      // and stops at the 1s; the feet are 4 apart, which is enough.
      int at = i;
      while (at >= 0 && at < count && profile[at] <= value && kRise * profile[at] >= value) at += step;
      return at >= 0 && at < count && profile[at] <= value ? at : -1;
    };
    const int left = foot(-1), right = foot(1);
    if (left < 0 || right < 0 || right - left < kLeastSpan) continue;
    peaks.push_back(i);
    lowest = value;
  }
  return peaks;
}

}  // namespace tevk
