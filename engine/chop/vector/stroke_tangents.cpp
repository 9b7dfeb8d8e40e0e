#include "engine/chop/vector/stroke_tangents.h"

#include <algorithm>

#include "engine/chop/vector/cut_cost.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD vecchop_tangent_length{0.3};  // of the height of small letters
INT_THRESHOLD vecchop_simple_tangents{0};      // ends only where the way turns back

enum class Way { back, forward };

/// The steps next to a chop, one after the other.
class StepsFrom {
 public:
  StepsFrom(const CHOP& chop, Way way)
      : codes_(chop.outline->packed_codes().data()),
        count_(static_cast<unsigned>(chop.outline->step_count)),
        at_(static_cast<unsigned>(chop.step)),
        way_(way) {
    if (way == Way::back) retreat();
  }
  int take() {
    const int code = codes_[at_ / 4] >> at_ % 4 * 2 & 3;
    way_ == Way::back ? retreat() : advance();
    return code;
  }

 private:
  void retreat() { at_ = at_ == 0 ? count_ - 1 : at_ - 1; }
  void advance() { at_ = at_ + 1 == count_ ? 0 : at_ + 1; }

  const uint8_t* codes_;  // packed, as the outline has them
  unsigned count_;
  unsigned at_;
  Way way_;
};

/// Follows the outline as long as it leads towards the chop (away from it) without turning back.
I2COORD tangent(const CHOP& chop, Way way, int length) {
  constexpr int kLongRun = 2;
  const int level_back = chop.side < 0 ? WEST : EAST;
  const int upright_back = (chop.side < 0) == (way == Way::forward) ? NORTH : SOUTH;
  const int beside = StepsFrom(chop, way == Way::back ? Way::forward : Way::back).take();
  StepsFrom steps(chop, way);
  I2COORD sum;
  int code = EAST, run = 0, longest_level = 0, first_upright = -1;
  for (int walked = 0; walked < length; ++walked) {
    const int next = steps.take();
    if (run > 0 && next == code) {
      if (longest_level > kLongRun && run > kLongRun && code == upright_back) return sum;
      ++run;
      continue;
    }
    sum += POLY_STEP::direction_vector(code) * run;
    const bool was_level = !(code & 1);
    if (was_level && run > longest_level) {
      const bool goes_on_beside = run == walked && beside == code;
      longest_level = run + goes_on_beside;
    }
    if (next == level_back) return sum;
    if (next & 1) {
      if (first_upright >= 0 && next != first_upright) return sum;
      first_upright = next;
    }
    code = next;
    run = 1;
  }
  return sum + POLY_STEP::direction_vector(code) * run;
}

/// Follows the outline until it turns back, be it in x or in y.
I2COORD simple_tangent(const CHOP& chop, Way way, int length) {
  StepsFrom steps(chop, way);
  I2COORD sum, first;
  for (int walked = 0; walked < length; ++walked) {
    const I2COORD step = POLY_STEP::direction_vector(steps.take());
    if (step.x * first.x < 0 || step.y * first.y < 0) break;
    if (first.x == 0) first.x = step.x;
    if (first.y == 0) first.y = step.y;
    sum += step;
  }
  return sum;
}

}  // namespace

void chop_tangents(CHOP& chop, int height) {
  const int length = trunc_plus_half(height * vecchop_tangent_length);
  const auto measure = vecchop_simple_tangents ? simple_tangent : tangent;
  chop.in_vector = measure(chop, Way::back, length);
  chop.out_vector = measure(chop, Way::forward, length);
  chop.turn = turn_measure(chop.in_vector, chop.out_vector);
}

void outline_tangents(const DLIST<CHOP>& chops, int height) {
  for (CHOP* chop : chops) chop_tangents(*chop, height);
}

}  // namespace tevk
