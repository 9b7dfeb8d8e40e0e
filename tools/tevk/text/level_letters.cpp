#include "tools/tevk/text/level_letters.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <limits>

namespace tevk {
namespace {

/// How far lines fall for each pixel to the right: the middle of what the long ones tell.
double slope_of(std::span<const LETTER> letters) {
  constexpr int kLong = 12;  // letter heights
  constexpr std::size_t kFewestLines = 3;
  std::vector<double> slopes;
  while (!letters.empty()) {
    const auto end = std::ranges::find_if(letters, &LETTER::is_line_end);
    const LETTER &first = letters.front(), &last = end == letters.begin() ? first : *(end - 1);
    const int width = last.left - first.left;
    if (width > kLong * first.height) slopes.push_back(static_cast<double>(last.baseline - first.baseline) / width);
    letters = letters.subspan(end == letters.end() ? letters.size() : end - letters.begin() + 1);
  }
  if (slopes.size() < kFewestLines) return 0;
  const auto middle = slopes.begin() + slopes.size() / 2;
  std::ranges::nth_element(slopes, middle);
  return *middle;
}

}  // namespace

std::vector<LETTER> level_letters(std::span<const LETTER> letters) {
  constexpr double kLevel = 0.003;  // lines of a level page may seem to fall as much
  std::vector<LETTER> level(letters.begin(), letters.end());
  const double slope = slope_of(letters);
  if (std::abs(slope) < kLevel) return level;
  I2BOX box;
  for (const LETTER& letter : letters) box |= letter.box();
  const I2COORD middle = box.centre();  // stays in its place
  const auto moved = [](int value, double by) {
    return static_cast<uint16_t>(std::clamp<long>(std::lround(value + by), 0, std::numeric_limits<int16_t>::max()));
  };
  for (LETTER& letter : level) {
    const double down = slope * (letter.left - middle.x), left = slope * (letter.baseline - middle.y);
    letter.left = moved(letter.left, left);
    letter.top = moved(letter.top, -down);
    letter.baseline = moved(letter.baseline, -down);
  }
  return level;
}

}  // namespace tevk
