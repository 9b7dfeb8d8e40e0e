#include "engine/chop/vector/stroke_tangents.h"

#include <array>

#include "engine/chop/vector/cut_cost.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constexpr double kTangentLength = 0.3;     // of the height of small letters
INT_THRESHOLD vecchop_simple_tangents{0};  // they end only where the outline turns back

enum class Way { back, forward };

int tangent_length(int height) { return trunc_plus_half(height * kTangentLength); }

template <Way way>
int code_beside(const uint8_t* codes, int i) {
  return way == Way::back ? codes[-1 - i] : codes[i];
}

/// How many steps the outline goes without turning back, at most `length`.
template <Way way>
int steps_one_way(const uint8_t* codes, int length) {
  std::array<bool, 4> was_gone{};
  for (int i = 0; i < length; ++i) {
    const int code = code_beside<way>(codes, i);
    if (was_gone[code ^ 2]) return i;
    was_gone[code] = true;
  }
  return length;
}

/// How many steps the outline leads towards a chop (away from it) without turning back, at most `length`. `codes` are
/// those from the chop's step on.
template <Way way>
int straight_steps(const uint8_t* codes, int side, int length) {
  if (vecchop_simple_tangents) return steps_one_way<way>(codes, length);
  constexpr int kLongRun = 2;
  const auto code_of = [codes](int i) { return code_beside<way>(codes, i); };
  const int level_back = side < 0 ? WEST : EAST;
  const int upright_back = (side < 0) == (way == Way::forward) ? NORTH : SOUTH;
  int longest_level = 0, first_upright = -1;
  for (int begin = 0, end = 0; begin < length; begin = end) {
    const int code = code_of(begin);
    if (code == level_back) return begin;
    while (end < length && code_of(end) == code) ++end;
    const int run = end - begin;
    if (code & 1) {
      if (first_upright >= 0 && code != first_upright) return begin;
      first_upright = code;
      if (longest_level > kLongRun && run > kLongRun + 1 && code == upright_back) return begin;
    } else if (run > longest_level) {
      const bool goes_on_beside = begin == 0 && code_of(-1) == code;
      longest_level = run + goes_on_beside;
    }
  }
  return length;
}

}  // namespace

int tangent_margin(int height) { return tangent_length(height) + 1; }

void chop_tangents(CHOP& chop, const OutlineVertices& vertices, int height) {
  const int length = tangent_length(height);
  const uint8_t* codes = vertices.code(chop.step);
  const I2COORD* point = vertices.point(chop.step);
  chop.in_vector = *point - point[-straight_steps<Way::back>(codes, chop.side, length)];
  chop.out_vector = point[straight_steps<Way::forward>(codes, chop.side, length)] - *point;
  chop.turn = turn_measure(chop.in_vector, chop.out_vector);
}

void outline_tangents(const DLIST<CHOP>& chops, const NestedVertices& outlines, int height) {
  for (CHOP* chop : chops) chop_tangents(*chop, outlines.of(*chop->outline), height);
}

}  // namespace tevk
