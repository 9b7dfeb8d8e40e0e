/*
 * Carries the left line's baseline over the gap along the skew and compares it with the start of
 * the right one's.
 */
#include "engine/regions/joins/facing_lines.h"

#include "engine/blocking/block_records.h"

namespace tevk {

double baseline_step(const TEXT_LINE& line, const TEXT_LINE& other, double skew) {
  const auto step = [skew](const TEXT_LINE& left, const TEXT_LINE& right) {
    const int from = bk_line_of(left)->right, to = bk_line_of(right)->left;
    return baseline_curve_value(left.baseline, from) + (to - from) * skew - baseline_curve_value(right.baseline, to);
  };
  // The step is measured from left to right, so its sign turns when `line` is the right one.
  return bk_line_of(line)->left < bk_line_of(other)->left ? step(line, other) : -step(other, line);
}

}  // namespace tevk
