// Chains laid onto lines: widths of the enclosed rows, and ranges along slanted directions.
#include <algorithm>
#include <limits>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"

namespace tevk {
namespace {

constexpr int kMost = std::numeric_limits<int>::max();

/// Where vertices lie across a direction.
int across(const ChainStep& vertex, I2COORD v) { return vertex.x * v.y - vertex.y * v.x; }
int along(const ChainStep& vertex, I2COORD v) { return vertex.x * v.x + vertex.y * v.y; }

void take_in(VALUE_RANGE& range, int value) {
  range.min = std::min(range.min, value);
  range.max = std::max(range.max, value);
}

}  // namespace

void POLY_STEP::add_row_projection(int y1, bool with_children, std::span<int> rows) const {
  for_nested_chains(*this, with_children ? kDeepestNesting : 0, [&](const POLY_STEP& chain) {
    for_vertical_steps(chain, [&](const ChainStep& step) {
      if (const auto i = static_cast<std::size_t>(step.row() - y1); i < rows.size()) rows[i] -= step.dy() * step.x;
    });
  });
}

void POLY_STEP::add_row_projection_in_box(const I2BOX& frame, int depth, std::span<int> rows) const {
  for_nested_chains(*this, depth, [&](const POLY_STEP& chain) {
    for (ChainStep step : chain.steps()) {
      if (!step.is_vertical()) continue;
      const auto i = static_cast<std::size_t>(step.row() - frame.top);
      if (i < rows.size()) rows[i] -= step.dy() * std::max(0, std::min<int>(step.x, frame.right) - frame.left);
    }
  });
}

VALUE_RANGE POLY_STEP::projection_range(I2COORD v) const {
  if (v.x == 0 && step_count > 0) {
    const auto [least, most] = std::minmax({box.left * v.y, box.right * v.y});
    return {least, most};
  }
  // By the code of a step: how far it leads across.
  const std::array<int, 4> moves = {v.y, v.x, -v.y, -v.x};
  int place = across({start.x, start.y, 0}, v);
  VALUE_RANGE range{place, place};
  for (const ChainStep& step : steps()) take_in(range, place += moves[step.code]);
  return range;
}

void POLY_STEP::projection_profile(I2COORD v, int offset, std::span<int> mins, std::span<int> maxs) const {
  const int last = static_cast<int>(mins.size()) - 1;
  for (ChainStep step : steps()) {
    const int bin = std::clamp((offset - across(step, v) + v.x / 2) / v.x, 0, last);
    const int value = along(step, v);
    mins[bin] = std::min(mins[bin], value);
    maxs[bin] = std::max(maxs[bin], value);
  }
}

int POLY_STEP::row_run_width(const I2BOX& frame, int a, int b) const {
  const int line = static_cast<int>((frame.bottom * a + frame.top * b + (a + b) * 0.5F) / (a + b));
  int width = 0;
  add_row_projection(a <= b ? line - 1 : line, false, {&width, 1});
  return test_flag(NodeFlag::hole) ? -width : width;
}

}  // namespace tevk
