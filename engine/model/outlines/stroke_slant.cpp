/*
 * Measures on a chain outline how strokes lean, in ways that work apart from each other: by the
 * centres of the upper and lower half, by following the chain across a band, and by pairing points
 * on a round side. Directions run from the lower point to the upper one, and one that leans too
 * far for is_plausible_slant is dropped. The last two add weighted samples to a SlantSum of the
 * caller, so several outlines can share one. Rows with much horizontal edge and the centre of the
 * ink are found here too.
 */
#include "engine/model/outlines/stroke_slant.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "engine/model/outlines/chain_cursor.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Rows a column, for strokes that lean to the right and to the left.
DOUBLE_THRESHOLD steepest_right_slant{2.25};
DOUBLE_THRESHOLD steepest_left_slant{2.25};
// What a row of edge must have of the box's width.
DOUBLE_THRESHOLD edge_row_share{0.2};

// Counts the horizontal steps on each row and takes the fullest row. In a box 40 wide the share of
// 0.2 asks for more than 8 steps: 12 make the row stand out, with 5 the result is `weak`.
int edge_row(const POLY_STEP& outline, int from, int to, int weak) {
  HISTOGRAM rows(from, to);
  for (ChainStep step : outline.steps()) {
    if (!step.is_vertical()) rows.add(step.y);
  }
  const int row = rows.mode();
  return static_cast<float>(rows.count(row)) <= dblmuldbl(outline.box.width(), edge_row_share) ? weak : row;
}

int middle_row(const POLY_STEP& outline) { return (outline.box.top + outline.box.bottom) / 2; }

}  // namespace

// One of the two products is zero or negative, so just the side of the lean decides. At 2.25 rows
// a column, a height of 9 allows 4 columns but not 5. A negative height is refused for any lean.
bool is_plausible_slant(double columns, double height) {
  const float limit = static_cast<float>(height);
  return limit >= dblmuldbl(columns, steepest_right_slant) && limit >= dblmuldbl(-columns, steepest_left_slant);
}

int upper_edge_row(const POLY_STEP& outline) {
  return edge_row(outline, outline.box.top, middle_row(outline), outline.box.top);
}
int lower_edge_row(const POLY_STEP& outline) {
  return edge_row(outline, middle_row(outline), outline.box.bottom, outline.box.bottom);
}

// Each vertical step adds its x with a sign, so the two ends of a run leave its width. A run from
// 2 to 5 gives 3 pixels and 25 - 4 = 21 for x; 21 / 3 = 7 is twice its centre, 3.5. The direction
// of the chain cancels out in the ratio.
I2COORD centroid_slant(const POLY_STEP& outline) {
  // Sums over the pixels of a half; the moments count double.
  struct Half {
    int64_t pixels = 0;
    int64_t x = 0;
    int64_t y = 0;
  };
  std::array<Half, 2> halves;
  // Counted from the chain's start, as are the rows and x values below.
  const int split = middle_row(outline) - outline.start.y;
  for (ChainStep step : outline.steps()) {
    if (!step.is_vertical()) continue;
    const int64_t x = step.x - outline.start.x;
    const int row = step.row() - outline.start.y;
    const int sign = -step.dy();
    Half& half = halves[row >= split];
    half.pixels += sign * x;
    half.x += sign * x * x;
    half.y += sign * (2 * row + 1) * x;
  }
  const auto& [upper, lower] = halves;
  // Without pixels in a half there is no centre, and the ratio would divide by zero.
  if (upper.pixels == 0 || lower.pixels == 0) return {};
  auto ratio = [](int64_t sum, int64_t pixels) { return static_cast<float>(sum) / static_cast<float>(pixels); };
  // Ten times the distance between the centres.
  const int dx = static_cast<int>((ratio(upper.x, upper.pixels) - ratio(lower.x, lower.pixels)) * 5);
  const int dy = static_cast<int>(-(ratio(lower.y, lower.pixels) - ratio(upper.y, upper.pixels)) * 5);
  return is_plausible_slant(dx, -dy) ? I2COORD(dx, dy) : I2COORD();
}

namespace {

/// Follows a chain from one row of a band to the other, without a step back on the way.
class StrokeCrossings {
 public:
  // Keeps a pointer to the sum, which must outlive this object.
  StrokeCrossings(int upper_row, int lower_row, SlantSum& sum)
      : upper_(upper_row), lower_(lower_row), height_(lower_row - upper_row), sum_(&sum) {}

  // A crossing begins with the vertical step that leaves one row towards the other, and a step
  // back on the way drops it. It is added where the chain reaches the other row and again where it
  // leaves that row in the same direction, so a run along the row brings in both of its ends.
  void visit(const ChainStep& step) {
    if (step.code == SOUTH) {
      if (step.y == upper_) {
        start(State::down, step.x);
      } else if (is_upward()) {
        state_ = State::idle;
      }
    } else if (step.code == NORTH) {
      if (step.y == lower_) {
        start(State::up, step.x);
      } else if (is_downward()) {
        state_ = State::idle;
      }
    }
    // Must stand before the test for leaving: a chain that goes straight through reaches and
    // leaves the row with the same step, and so counts twice in one call.
    if (step.y == lower_ && state_ == State::down) {
      state_ = add(start_x_, step.x) ? State::arrived_below : State::idle;
    }
    if (step.y == upper_ && state_ == State::up) {
      state_ = add(step.x, start_x_) ? State::arrived_above : State::idle;
    }
    if (!step.is_vertical()) return;
    if (step.y == lower_ && state_ == State::arrived_below) {
      add(start_x_, step.x);
      state_ = State::idle;
    }
    if (step.y == upper_ && state_ == State::arrived_above) {
      add(step.x, start_x_);
      state_ = State::idle;
    }
  }

  bool is_under_way() const { return state_ == State::down || state_ == State::up; }

  /// Goes on with a crossing that the chain's end cut in two; false when it is over.
  bool finish(const ChainStep& step) {
    const bool down = state_ == State::down;
    // A step back ends the crossing, as it does in visit.
    if (step.code == (down ? NORTH : SOUTH)) return false;
    if (step.y != (down ? lower_ : upper_)) return true;
    const int upper_x = down ? start_x_ : step.x;
    const int lower_x = down ? step.x : start_x_;
    if (!add(upper_x, lower_x)) return false;
    if (step.is_vertical()) add(upper_x, lower_x);
    return !step.is_vertical();
  }

 private:
  enum class State { idle, down, up, arrived_below, arrived_above };

  bool is_downward() const { return state_ == State::down || state_ == State::arrived_below; }
  bool is_upward() const { return state_ == State::up || state_ == State::arrived_above; }
  void start(State state, int x) {
    state_ = state;
    start_x_ = x;
  }
  bool add(int upper_x, int lower_x) {
    const int columns = upper_x - lower_x;
    if (!is_plausible_slant(columns, height_)) return false;
    // The weight grows with the height: 3 columns over 12 rows add the direction (30, -120) with
    // weight 24.
    sum_->add(10 * columns, -10 * height_, 2 * height_);
    return true;
  }

  int upper_;
  int lower_;
  int height_;
  SlantSum* sum_;
  State state_ = State::idle;
  int start_x_ = 0;
};

}  // namespace

// With top 10, bottom 50 and k = 4 the rows are 20 and 40; k / 2 rounds to the nearest row. k must
// not be zero.
void add_stroke_slant(const POLY_STEP& outline, int top, int bottom, int k, SlantSum& sum) {
  const int upper_row = (k / 2 + (k - 1) * top + bottom) / k;
  const int lower_row = ((k - 1) * bottom + k / 2 + top) / k;
  StrokeCrossings crossings(upper_row, lower_row, sum);
  for (ChainStep step : outline.steps()) crossings.visit(step);
  if (!crossings.is_under_way()) return;
  // The chain is closed, so a crossing still open at its last step goes on at its first. This
  // second round starts no new crossings.
  for (ChainStep step : outline.steps()) {
    if (!crossings.finish(step)) return;
  }
}

namespace {

/// The outermost vertex of a row, as its place in the chain.
std::optional<ChainCursor> outermost_in_row(const POLY_STEP& outline, int row, bool leftmost) {
  std::optional<ChainCursor> found;
  ChainCursor at(outline);
  for (int i = 0; i < outline.step_count; ++i, at.forward()) {
    if (at.y() != row) continue;
    // Among vertices equally far out, the first in the chain stays.
    if (!found || (leftmost ? at.x() < found->x() : at.x() > found->x())) found = at;
  }
  return found;
}

}  // namespace

// Starts at the outermost point of the middle row and sends one end up and the other down the
// side. For a band from 0 to 80 the ends first go to rows 30 and 50, then move on row by row until
// one reaches row 10 or 70. Each stop gives a pair to measure.
void add_round_side_slant(const POLY_STEP& outline, int top, int bottom, bool left_side, SlantSum& sum) {
  // Eighths of the band, counted from the top.
  const int row1 = (7 * top + bottom + 3) / 8;
  const int row3 = (5 * top + 3 * bottom + 4) / 8;
  const int row5 = (3 * top + 5 * bottom + 4) / 8;
  const int row7 = (top + 7 * bottom + 4) / 8;
  const int height = row7 - row1;
  const std::optional<ChainCursor> middle = outermost_in_row(outline, (top + bottom) / 2, left_side);
  if (!middle) return;

  ChainCursor upper = *middle;
  ChainCursor lower = *middle;
  // An outer chain runs down its left side and up its right one; a hole's chain runs the other
  // way.
  const bool upper_goes_forward = outline.test_flag(NodeFlag::hole) == left_side;
  // Moves one end on until it has reached the row; false when it has gone round or met the other one.
  auto walk = [&](ChainCursor& end, const ChainCursor& other, bool forward, auto reached) {
    while (!reached()) {
      forward ? end.forward() : end.backward();
      // Without this test an outline that never reaches the row would be walked round forever.
      if (end.index() == middle->index() || end.index() == other.index()) return false;
    }
    return true;
  };
  auto raise_to = [&](int row) { return walk(upper, lower, upper_goes_forward, [&] { return upper.y() <= row; }); };
  auto lower_to = [&](int row) { return walk(lower, upper, !upper_goes_forward, [&] { return lower.y() >= row; }); };

  if (!raise_to(row3) || !lower_to(row5)) return;
  while (upper.y() > row1 && lower.y() < row7) {
    if (!raise_to(upper.y() - 1) || !lower_to(lower.y() + 1)) return;
    const int columns = upper.x() - lower.x();
    int rise = upper.y() - lower.y() + 2;
    // Unless the pair leans far to the right, its height is cut to two thirds, which makes the
    // lean count for more. With 6 columns and a rise of -38, 27 <= 38 holds and the rise becomes
    // -25.
    if (2 * dblmuldbl(columns, steepest_right_slant) <= static_cast<float>(-rise)) rise = (2 * rise - 1) / 3;
    if (is_plausible_slant(columns, -rise)) sum.add(10 * columns, 10 * rise, height);
  }
}

// Pixels count by their index: a run from 2 to 5 holds the pixels 2, 3 and 4, and (1 - 10) / (2 -
// 5) gives 3. Vertical steps yield the x of the centre, horizontal ones the y.
F4COORD fit_axis(const POLY_STEP& outline, bool with_children) {
  double column_weight = 0, columns = 0, row_weight = 0, rows = 0;
  for (ChainStep step : outline.steps()) {
    // Steps of opposite directions bound the same pixels from both sides.
    if (step.is_vertical()) {
      column_weight += step.dy() * step.x;
      columns += 0.5 * step.dy() * step.x * (step.x - 1);
    } else {
      row_weight += step.dx() * step.y;
      rows += 0.5 * step.dx() * step.y * (step.y - 1);
    }
  }
  if (column_weight == 0 || row_weight == 0) return F4COORD(outline.box.centre());
  const F4COORD centre(static_cast<float>(columns / column_weight), static_cast<float>(rows / row_weight));
  if (!with_children) return centre;

  // Centres are weighted by signed area, so a child with a negative area takes its pixels away.
  // Just the direct children enter, each without its own.
  F4COORD sum = centre * static_cast<float>(outline.area);
  float area = static_cast<float>(outline.area);
  for (const POLY_BASE* child : outline.children) {
    if (const POLY_STEP* inner = as_chain(child)) {
      sum += fit_axis(*inner, false) * static_cast<float>(inner->area);
      area += static_cast<float>(inner->area);
    }
  }
  return area == 0 ? centre : sum / area;
}

}  // namespace tevk
