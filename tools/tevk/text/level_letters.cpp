/*
 * Moves letters by the slant that slant_of() measures over all of them, and returns a plain copy
 * when it is slight.
 */
#include "tools/tevk/text/level_letters.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/page/slant.h"

namespace tevk {

std::vector<LETTER> level_letters(std::span<const LETTER> letters) {
  constexpr double kLevel = 0.003;  // lines of a level page may seem to fall as much
  std::vector<LETTER> level(letters.begin(), letters.end());
  const Slant slant = slant_of(letters);
  if (std::abs(slant.slope) < kLevel) return level;
  const auto moved = [](int value, int by) {
    return static_cast<uint16_t>(std::clamp<int>(value + by, 0, std::numeric_limits<int16_t>::max()));
  };
  for (LETTER& letter : level) {
    // Both come from the original position, before either coordinate changes.
    const int down = -slant.fall(letter.left), right = slant.shift(letter.baseline);
    letter.left = moved(letter.left, right);
    // Top and baseline move alike, which keeps the letter's height unless a value is clamped.
    letter.top = moved(letter.top, down);
    letter.baseline = moved(letter.baseline, down);
  }
  return level;
}

}  // namespace tevk
