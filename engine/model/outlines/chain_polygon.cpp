// The shape of a chain in large: frames, corners, and polygons along it.
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/model/outlines/chain_cursor.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// How much of a frame's side, and of all its outline, runs along the box.
DOUBLE_THRESHOLD framed_side_share{0.7};
DOUBLE_THRESHOLD framed_outline_share{0.95};
// A frame encloses more than a line of this thickness would.
constexpr int kThinnestFrame = 10;
constexpr int kLeastTailedSize = 100;  // pixels, of a box with a line at it

// Rounded frames, in pixels.
constexpr int kLeastRoundedSize = 200;
constexpr int kStraightSideMargin = 4;
constexpr int kCornerReach = 50;
constexpr int kFewestCornerVertices = 200;
constexpr double kRoundedOutlineShare = 0.95;

/// The range that is left between two margins, empty in the middle when they meet.
struct Inner {
  Inner(int low_side, int high_side, int margin) : low(low_side + margin), high(high_side - margin) {
    if (high < low) low = high = (low + high) / 2;
  }
  bool contains(int value) const { return low < value && value < high; }

  int low;
  int high;
};

bool exceeds_share(int count, int whole, double share) { return static_cast<float>(count) > dblmuldbl(whole, share); }

/// How many level or upright steps lie on each row or column of a box.
class SideProfile {
 public:
  explicit SideProfile(int size) : steps_(size + 1) {}

  void add(int place) { ++steps_[place]; }
  /// Between the two outermost ones that at least a third of a side lies on; 0 when there is only one.
  int distance_of_sides(int side) const {
    const auto holds_side = [side](int steps) { return 3 * steps > side; };
    const auto first = std::ranges::find_if(steps_, holds_side);
    const auto last = std::find_if(steps_.rbegin(), steps_.rend(), holds_side);
    return first == steps_.end() ? 0 : static_cast<int>(last.base() - 1 - first);
  }

 private:
  std::vector<int> steps_;
};

/// Whether an outline is a box but for a line that goes on from one of its corners. White print on black stays text
/// then.
bool is_box_with_tail(const POLY_STEP& outline) {
  constexpr double kLeastBody = 0.75, kLeastFill = 0.95;
  const int width = outline.box.width(), height = outline.box.height(), area = std::abs(outline.area);
  if (std::min(width, height) < kLeastTailedSize || area < kLeastBody * kLeastFill * width * height) return false;
  SideProfile rows(height), columns(width);
  for (const ChainStep step : outline.steps()) {
    if (step.is_vertical()) {
      columns.add(step.x - outline.box.left);
    } else {
      rows.add(step.y - outline.box.top);
    }
  }
  const double body = static_cast<double>(rows.distance_of_sides(width)) * columns.distance_of_sides(height);
  return body > kLeastBody * width * height && area > kLeastFill * body;
}

/// The part of a chain that the next side of a polygon is taken from.
struct Stretch {
  I2COORD end;   // from where the stretch begins
  I2COORD side;  // to the vertex that the side ends at so far
  int steps_after_side = 0;
  bool is_bent = false;

  void begin(I2COORD step) { *this = {step, step, 1, false}; }
  /// Answers how far the new end lies beside the side: positive to the left of its way.
  int extend(I2COORD step) {
    end += step;
    int turn = side.y * end.x - side.x * end.y;
    is_bent |= turn != 0;
    return turn;
  }
  void keep_side(bool keep) {
    if (!keep) side = end;
    steps_after_side = keep ? steps_after_side + 1 : 1;
  }
};

/// The sides of a polygon along a way of so many steps, each as long as the square tells. Where `keeps_straights` is
/// set, a side after a straight one goes on as far as it is straight.
template <class StepAt>
std::vector<I2COORD> sides_along(int count, StepAt step_at, int square, bool keeps_straights, bool is_hole) {
  const int convex = is_hole ? -1 : 1;
  int reach = square;
  std::vector<I2COORD> sides;
  Stretch stretch;
  for (int i = 0; i < count; ++i) {
    if (i == 0) {
      stretch.begin(step_at(i));
      continue;
    }
    int turn = stretch.extend(step_at(i));
    if (stretch.end.x * stretch.end.x + stretch.end.y * stretch.end.y <= reach) {
      stretch.keep_side(turn * convex > 0);
      continue;
    }
    const I2COORD side = stretch.side;
    if (!sides.empty() && sides.back().x * side.y == sides.back().y * side.x) {
      sides.back() += side;
    } else {
      sides.push_back(side);
      reach = stretch.is_bent || !keeps_straights ? square : 0;
    }
    const int next = i - stretch.steps_after_side + 1;
    stretch.begin(step_at(next));
    for (int j = next + 1; j <= i; ++j) {
      turn = stretch.extend(step_at(j));
      stretch.keep_side(turn * convex > 0);
    }
  }
  sides.push_back(stretch.end);
  return sides;
}

}  // namespace

bool POLY_STEP::is_box_frame(I2COORD margin, int* sides) const {
  if (kThinnestFrame * std::max(box.width(), box.height()) > std::abs(area)) return false;
  const Inner columns(box.left, box.right, margin.x), rows(box.top, box.bottom, margin.y);
  int on_frame = 0, top = 0, bottom = 0, left = 0, right = 0;
  for (ChainStep step : steps()) {
    if (columns.contains(step.x) && rows.contains(step.y)) continue;
    ++on_frame;
    if (step.y <= rows.low) {
      ++top;
    } else if (step.y >= rows.high) {
      ++bottom;
    }
    if (step.x <= columns.low) {
      ++left;
    } else if (step.x >= columns.high) {
      ++right;
    }
  }
  int framed = 0;
  for (int count : {left, right}) framed += exceeds_share(count, box.height(), framed_side_share);
  for (int count : {top, bottom}) framed += exceeds_share(count, box.width(), framed_side_share);
  if (sides) *sides = framed;
  if (framed == 4) return exceeds_share(on_frame, step_count, framed_outline_share);
  return framed == 3 && is_box_with_tail(*this);
}

bool POLY_STEP::is_rounded_frame() const {
  if (box.width() < kLeastRoundedSize || box.height() < kLeastRoundedSize) return false;
  const Inner columns(box.left, box.right, kStraightSideMargin), rows(box.top, box.bottom, kStraightSideMargin);
  int on_sides = 0, near_corners = 0;
  for (ChainStep step : steps()) {
    if (!columns.contains(step.x) || !rows.contains(step.y)) {
      ++on_sides;
      continue;
    }
    int to_corner = std::min(step.x - box.left, box.right - step.x) + std::min(step.y - box.top, box.bottom - step.y);
    near_corners += to_corner < kCornerReach;
  }
  return near_corners > kFewestCornerVertices && step_count * kRoundedOutlineShare < near_corners + on_sides;
}

std::array<I2COORD, 4> POLY_STEP::corner_vertices() const {
  std::array<I2COORD, 4> corners;
  corners.fill(start);
  for (ChainStep step : steps()) {
    I2COORD vertex(step.x, step.y);
    int sum = step.x + step.y, difference = step.x - step.y;
    if (sum < corners[0].x + corners[0].y) corners[0] = vertex;
    if (difference < corners[1].x - corners[1].y) corners[1] = vertex;
    if (sum > corners[2].x + corners[2].y) corners[2] = vertex;
    if (difference > corners[3].x - corners[3].y) corners[3] = vertex;
  }
  return corners;
}

std::vector<I2COORD> POLY_STEP::approximate_polygon(int scale) const {
  const auto step_at = [this](int i) { return step_vector(i); };
  return sides_along(step_count, step_at, scale * scale, true, test_flag(NodeFlag::hole));
}

std::vector<I2COORD> POLY_STEP::approximate_polygon_on_grid(int cell, int reach) const {
  if (step_count == 0) return {};
  const bool is_hole = test_flag(NodeFlag::hole);
  ChainCursor at(*this);
  // Cells are taken in whole: the far sides of the outline are rounded outwards.
  const auto cell_at = [&] {
    const auto passes = [&at](int code) { return at.arriving_code() == code || at.leaving_code() == code; };
    const auto cell_of = [&](int place, bool far) { return (far != is_hole ? place + cell - 1 : place) / cell; };
    return I2COORD(cell_of(at.x(), passes(NORTH)), cell_of(at.y(), passes(EAST)));
  };
  std::vector<I2COORD> moves;
  I2COORD before = cell_at();
  for (int i = 0; i < step_count; ++i) {
    at.forward();
    const I2COORD now = cell_at();
    if (now != before) moves.push_back(now - before);
    before = now;
  }
  if (moves.size() < 4) return {};
  const auto move_at = [&moves](int i) { return moves[i]; };
  std::vector<I2COORD> sides = sides_along(static_cast<int>(moves.size()), move_at, reach * reach, false, is_hole);
  for (I2COORD& side : sides) side *= cell;
  return sides;
}

}  // namespace tevk
