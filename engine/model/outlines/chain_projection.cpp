// Chains laid onto lines: widths of the enclosed rows, and ranges along slanted directions.
#include <algorithm>
#include <array>
#include <limits>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"
#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr int kMost = std::numeric_limits<int>::max();

/// Where vertices lie across a direction.
int across(const ChainStep& vertex, I2COORD v) { return vertex.x * v.y - vertex.y * v.x; }
int along(const ChainStep& vertex, I2COORD v) { return vertex.x * v.x + vertex.y * v.y; }

/// Where the steps of a code byte lead, from the vertex before them.
static_assert(kStepsPerByte == kWideLaneCount);
// Entries are running sums, lowest bit pair first: entry i is the offset after i + 1 steps, and
// the vertex before the byte has none.
struct ByteVertices {
  std::array<int32_t, kStepsPerByte> x{}, y{};
};
constexpr auto kByteVertices = [] {
  std::array<ByteVertices, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    int x = 0, y = 0;
    for (int i = 0; i < kStepsPerByte; ++i) {
      const int code = byte >> 2 * i & 3;
      table[byte].x[i] = x += kStepX[code];
      table[byte].y[i] = y += kStepY[code];
    }
  }
  return table;
}();

}  // namespace

void POLY_STEP::add_row_projection(int y1, bool with_children, std::span<int> rows) const {
  for_nested_chains(*this, with_children ? kDeepestNesting : 0, [&](const POLY_STEP& chain) {
    for_vertical_steps(chain, [&](const ChainStep& step) {
      // Signed crossings of a row add up to its width: edges at x = 3 with dy = 1 and at x = 10
      // with dy = -1 give -3 + 10 = 7. A row above y1 wraps to a huge index, which the size test
      // drops.
      if (const auto i = static_cast<std::size_t>(step.row() - y1); i < rows.size()) rows[i] -= step.dy() * step.x;
    });
  });
}

void POLY_STEP::add_row_projection_in_box(const I2BOX& frame, int depth, std::span<int> rows) const {
  for_nested_chains(*this, depth, [&](const POLY_STEP& chain) {
    for (ChainStep step : chain.steps()) {
      if (!step.is_vertical()) continue;
      const auto i = static_cast<std::size_t>(step.row() - frame.top);
      // Crossings beyond the frame are moved to its side, not dropped, so that they still pair up.
      // In a frame from 5 to 8, edges at 3 and 10 count as 0 and 3: width 3.
      if (i < rows.size()) rows[i] -= step.dy() * std::max(0, std::min<int>(step.x, frame.right) - frame.left);
    }
  });
}

VALUE_RANGE POLY_STEP::projection_range(I2COORD v) const {
  if (v.x == 0 && step_count > 0) {
    // Only x matters for this direction, so the box answers without a walk. A negative v.y swaps
    // the two ends.
    const auto [least, most] = std::minmax({box.left * v.y, box.right * v.y});
    return {least, most};
  }
  // Four vertices at once; where the last byte has fewer, its last one is repeated.
  const WideLanes origin = WideLanes{} + across({start.x, start.y, 0}, v);
  WideLanes before = origin, least = origin, most = origin;
  const auto take_in = [&](const ByteVertices& ways) {
    // The projection is linear, so the table's offsets are projected alone and added to the place
    // of the vertex before the byte.
    const WideLanes places = before + load_lanes(ways.x.data()) * v.y - load_lanes(ways.y.data()) * v.x;
    before = __builtin_shufflevector(places, places, 3, 3, 3, 3);
    least = places < least ? places : least;
    most = places > most ? places : most;
  };
  const int whole = step_count / kStepsPerByte;
  for (const uint8_t byte : std::span(codes(), whole)) take_in(kByteVertices[byte]);
  if (step_count % kStepsPerByte > 0) {
    // Codes past the last step would count as vertices. With 6 steps, lanes 2 and 3 copy lane 1.
    ByteVertices ways = kByteVertices[codes()[whole]];
    for (int i = step_count % kStepsPerByte; i < kStepsPerByte; ++i)
      ways.x[i] = ways.x[i - 1], ways.y[i] = ways.y[i - 1];
    take_in(ways);
  }
  return {std::min({least[0], least[1], least[2], least[3]}), std::max({most[0], most[1], most[2], most[3]})};
}

VALUE_RANGE POLY_STEP::projection_range_in_rows(I2COORD v, int y1, int y2) const {
  // If no vertex lies in the rows, both ends inclusive, min stays above max.
  VALUE_RANGE range{kMost, -kMost};
  for (ChainStep step : steps()) {
    if (step.y < y1 || step.y > y2) continue;
    range.min = std::min(range.min, across(step, v));
    range.max = std::max(range.max, across(step, v));
  }
  return range;
}

void POLY_STEP::projection_profile(I2COORD v, int offset, std::span<int> mins, std::span<int> maxs) const {
  const int last = static_cast<int>(mins.size()) - 1;
  for (ChainStep step : steps()) {
    // The row where the vertex's slanted line meets x = 0, moved by offset / v.x and rounded. For
    // v = (4, 1), offset 0 and vertex (8, 5) it is (12 + 2) / 4 = 3. Needs a positive v.x and
    // spans that aren't empty.
    const int bin = std::clamp((offset - across(step, v) + v.x / 2) / v.x, 0, last);
    const int value = along(step, v);
    mins[bin] = std::min(mins[bin], value);
    maxs[bin] = std::max(maxs[bin], value);
  }
}

int POLY_STEP::row_run_width(const I2BOX& frame, int a, int b) const {
  // The line lies a / (a + b) of the way down the frame, rounded: top 10, bottom 20, a = 1 and b =
  // 3 give 13. For a <= b the row ending at that line is measured, here 12, otherwise the one
  // starting there.
  const int line = static_cast<int>((frame.bottom * a + frame.top * b + (a + b) * 0.5F) / (a + b));
  int width = 0;
  add_row_projection(a <= b ? line - 1 : line, false, {&width, 1});
  return test_flag(NodeFlag::hole) ? -width : width;
}

}  // namespace tevk
