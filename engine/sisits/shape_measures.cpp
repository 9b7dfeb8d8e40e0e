/*
 * Turns differences of coordinates into whole degrees, searches stretches of profile numbers, and
 * tests whether a stem widens into a foot or head. Angles come from tables filled during static
 * initialization, so initializers elsewhere can't count on them. The public searches differ just
 * in the comparison and direction they hand to a few shared templates, and the foot test builds on
 * them.
 */
#include "engine/sisits/shape_measures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <numeric>

#include "engine/sisits/polyline.h"

namespace tevk {
namespace {

// One entry more than there are steps, so that a tangent of exactly 1 has its own index, 256, for
// 45 degrees.
constexpr int kTangentSteps = 256;

/// Degrees of tangents from 0 to 1.
const auto kArctangents = [] {
  std::array<uint8_t, kTangentSteps + 1> degrees{};
  for (int i = 0; i <= kTangentSteps; ++i)
    degrees[i] =
        static_cast<uint8_t>(std::lround(std::atan(static_cast<double>(i) / kTangentSteps) * 180 / std::numbers::pi));
  return degrees;
}();

// Ends at 89 because the secant has no finite value at 90; the entry for 60 is 1024.
const auto kSecants = [] {
  std::array<int, 90> secants{};
  for (int angle = 0; angle < 90; ++angle)
    secants[angle] = static_cast<int>(std::lround(512 / std::cos(angle * std::numbers::pi / 180)));
  return secants;
}();

/// The first place that isn't worse than all others in the order that `better` tells; searches go either way.
template <class Better>
int best(NumberSpan numbers, int from, int to, int step, Better better) {
  // Needs at least one number, as the clamp has no valid range otherwise. Places outside are moved
  // to the nearest end, so 12 to 15 among ten numbers answers 9, where `find` would answer -1.
  const int last = static_cast<int>(numbers.size()) - 1;
  from = std::clamp(from, 0, last);
  to = std::clamp(to, 0, last);
  int found = from;
  for (int i = from; i != to + step; i += step)
    if (better(numbers[i], numbers[found])) found = i;
  return found;
}

template <class Fits>
int find(NumberSpan numbers, int from, int to, Fits fits) {
  to = std::min(to, static_cast<int>(numbers.size()) - 1);
  for (int i = std::max(from, 0); i <= to; ++i)
    if (fits(numbers[i])) return i;
  return -1;
}

template <class Fits>
int find_back(NumberSpan numbers, int from, int to, Fits fits) {
  from = std::max(from, 0);
  for (int i = std::min(to, static_cast<int>(numbers.size()) - 1); i >= from; --i)
    if (fits(numbers[i])) return i;
  return -1;
}

}  // namespace

int vector_angle(int x0, int y0, int x1, int y1) { return iatan2_deg(x1 - x0, y1 - y0); }

int iatan2_deg(int dx, int dy) {
  const int across = std::abs(dx);
  const int along = std::abs(dy);
  int degrees = 0;
  // Dividing the shorter side by the longer keeps the index within 0 to 256, and equal points
  // reach neither division.
  if (across > along) {
    degrees = kArctangents[(across / 2 + kTangentSteps * along) / across];
  } else if (along > 0) {
    degrees = 90 - kArctangents[(along / 2 + kTangentSteps * across) / along];
  }
  // Mirroring must come before the sign: for dx = -1 and dy = -1, 45 becomes 135 and then -135.
  if (dx < 0) degrees = 180 - degrees;
  return dy < 0 ? -degrees : degrees;
}

int secant_of(int angle) { return kSecants[std::min(std::abs(angle), 89)]; }

int prof_first_le(NumberSpan numbers, int from, int to, int level) {
  return find(numbers, from, to, [level](int number) { return number <= level; });
}
int prof_last_le(NumberSpan numbers, int from, int to, int level) {
  return find_back(numbers, from, to, [level](int number) { return number <= level; });
}
int prof_first_ge(NumberSpan numbers, int from, int to, int level) {
  return find(numbers, from, to, [level](int number) { return number >= level; });
}
int prof_last_ge(NumberSpan numbers, int from, int to, int level) {
  return find_back(numbers, from, to, [level](int number) { return number >= level; });
}

int prof_argmin(NumberSpan numbers, int from, int to) {
  return from > to ? -1 : best(numbers, from, to, 1, std::less());
}
// The ends are swapped to walk backward; since a tie never replaces what was found, the last of
// equal numbers wins.
int prof_argmin_back(NumberSpan numbers, int from, int to) {
  return from > to ? -1 : best(numbers, to, from, -1, std::less());
}
int prof_argmax(NumberSpan numbers, int from, int to) {
  return from > to ? -1 : best(numbers, from, to, 1, std::greater());
}
int prof_argmax_back(NumberSpan numbers, int from, int to) {
  return from > to ? -1 : best(numbers, to, from, -1, std::greater());
}
int prof_min(NumberSpan numbers, int from, int to) { return from > to ? -1 : numbers[prof_argmin(numbers, from, to)]; }
int prof_max(NumberSpan numbers, int from, int to) { return from > to ? -1 : numbers[prof_argmax(numbers, from, to)]; }

bool profile_plateau_test(const SISITS_GLYPH& glyph, const PlateauTest& test) {
  const PROFILE& ink = glyph.row_ink;
  const POLYLINE& line = ink.poly;
  int sum = 0;
  bool flat = true;
  for (int row = test.from; row <= test.to; ++row) {
    sum += ink.values[row];
    flat &= ink.values[row] == ink.values[test.from];
  }
  const int mean = div_round_or_self(sum, test.to - test.from + 1);

  const bool at_end = test.foot_from != 0;
  const int widest = at_end ? prof_argmax(line.y, polyline_first_x_ge(line, test.foot_from), line.pieces)
                            : prof_argmax(line.y, 0, profile_last_le_rec(line, test.foot_to));
  const int peak = line.y[widest];
  constexpr int kNarrowGlyph = 16;
  int least_rise = test.mode == 1 ? 1 : 2;
  // A narrow glyph has few pixels to widen by, so over an even stem a smaller rise will do,
  // provided that the peak is the outermost vertex or turns sharply.
  if (flat && glyph.width < kNarrowGlyph) {
    const bool is_outermost = widest == (at_end ? line.pieces : 0);
    if (!is_outermost && line.turn[widest] > -80) return false;
    least_rise = 1;
  }
  // The rise must exceed `least_rise`, not just reach it. In mode 1 a mean of 8 and a peak of 10
  // pass, with 80 percent; mode 3 needs a peak of 11, which gives 73.
  return peak > mean + least_rise && percent_of(mean, peak) < (test.mode == 3 ? 75 : 82);
}

}  // namespace tevk
