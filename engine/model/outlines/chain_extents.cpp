// How far chains reach, in all and within rows and columns.
#include <algorithm>
#include <limits>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"

namespace tevk {
namespace {

constexpr int kLeast = std::numeric_limits<int>::min();

/// Takes the vertex over when it lies further out, or as far out and on the wanted side of the last one.
void take_outermost(I2COORD& extreme, const ChainStep& vertex, int outwards, int side) {
  // Positive when the vertex lies further out. On a tie `side` decides: with the extreme at (5,
  // 10) and side -1, a vertex at (5, 7) replaces it.
  const int ahead = (vertex.x - extreme.x) * outwards;
  if (ahead > 0 || (ahead == 0 && (vertex.y - extreme.y) * side > 0)) extreme = {vertex.x, vertex.y};
}

/// Calls `visit` with the place in `rows` and the x of each vertex on them.
template <class Visit>
void for_vertices_on_rows(const POLY_STEP& outline, int y1, std::span<int> rows, Visit visit) {
  for (ChainStep step : outline.steps()) {
    // A vertex above the first row gives a negative difference, which turns into a huge unsigned
    // number. One comparison thus checks both ends: with y1 = 100 and 20 rows, y from 100 to 119
    // passes.
    if (const auto i = static_cast<std::size_t>(step.y - y1); i < rows.size()) visit(rows[i], step.x);
  }
}

/// What the outline encloses on each line of a box along an axis.
template <Axis lines>
void chain_extents(const POLY_STEP& outline, const I2BOX& around, std::span<OUTLINE_EXTENT> extents) {
  constexpr bool is_row = lines == Axis::horizontal;
  // Ink begins, going along a line, with the steps of one direction and ends with those of the other.
  const int begins = outline.area >= 1 ? (is_row ? SOUTH : WEST) : (is_row ? NORTH : EAST);
  find_extents(extents, low_side(around, lines), high_side(around, lines), [&](const auto& visit) {
    for (ChainStep step : outline.steps()) {
      // Only vertical steps cross a row, and only horizontal ones cross a column.
      if (step.is_vertical() != is_row) continue;
      const auto i = static_cast<std::size_t>(is_row ? step.row() - around.top : step.column() - around.left);
      if (i < extents.size()) visit(extents[i], is_row ? step.x : step.y, step.code == begins);
    }
  });
}

}  // namespace

// The top and bottom passed in are starting values that can only move outwards; left and right are
// replaced by the range itself.
void POLY_STEP::vertical_extent_in_columns(int x1, int x2, I2BOX& extent) const {
  int top = extent.top;
  int bottom = extent.bottom;
  // A run of kStepsPerByte steps can't stray further than its own length, so steps that begin
  // beyond that distance can't touch the range.
  const auto matter_near = [&](int x, int) { return x + kStepsPerByte > x1 && x - kStepsPerByte < x2; };
  for_steps_that_matter(*this, matter_near, [&](ChainStep step) {
    if (step.x < x1 || step.x > x2) return;
    top = std::min(top, step.y);
    bottom = std::max(bottom, step.y);
  });
  extent = {x1, top, x2, bottom};
}

// Vertices beyond a clip column don't count by themselves, but ink that runs across the column has
// to pull the extent out to it.
void POLY_STEP::horizontal_extent_in_rows(int y1, int y2, I2BOX& extent, int clip_left, int clip_right) const {
  int left = extent.left;
  int right = extent.right;
  // Ink on the clip columns, summed over the rows.
  int ink_left = 0;
  int ink_right = 0;
  const auto matter_near = [&](int, int y) { return y + kStepsPerByte > y1 && y - kStepsPerByte < y2; };
  for_steps_that_matter(*this, matter_near, [&](ChainStep step) {
    if (step.y < y1 || step.y > y2) return;
    if (step.x >= clip_left) left = std::min(left, step.x);
    if (step.x <= clip_right) right = std::max(right, step.x);
    // Vertices on y2 count above, as they bound the last row from below, but a vertical step there
    // belongs to the row after it.
    if (step.row() < y1 || step.row() >= y2) return;
    // Within a row the steps down and up of a closed outline cancel out, unless the column parts
    // them. With clip_left = 30, ink from 10 to 90 has only its side at 90 counted, so left
    // becomes 30. Ink from 40 to 90 has both sides counted, which gives 0, and left comes from its
    // vertices.
    if (step.x > clip_left) ink_left += step.dy();
    if (step.x >= clip_right) ink_right += step.dy();
  });
  if (ink_left != 0) left = clip_left;
  if (ink_right != 0) right = clip_right;
  extent = {left, y1, right, y2};
}

// The caller fills `rows` with starting values. Rows without a vertex keep theirs, so several
// outlines can be gathered in one array.
void POLY_STEP::left_profile(int y1, std::span<int> rows) const {
  for_vertices_on_rows(*this, y1, rows, [](int& leftmost, int x) { leftmost = std::min(leftmost, x); });
}

void POLY_STEP::right_profile(int y1, std::span<int> rows) const {
  for_vertices_on_rows(*this, y1, rows, [](int& rightmost, int x) { rightmost = std::max(rightmost, x); });
}

void POLY_STEP::row_extents(const I2BOX& around, std::span<OUTLINE_EXTENT> rows) const {
  chain_extents<Axis::horizontal>(*this, around, rows);
}
void POLY_STEP::column_extents(const I2BOX& around, std::span<OUTLINE_EXTENT> columns) const {
  chain_extents<Axis::vertical>(*this, around, columns);
}

// Narrows the bounds to the free stretch around the point. For a point at y = 50 with vertices at
// 40 and 65 in its column, wider bounds become 41 and 64. Vertices at the point's own height are
// passed over.
void POLY_STEP::column_extent(I2COORD point, int& top, int& bottom) const {
  for (ChainStep step : steps()) {
    if (step.x != point.x) continue;
    if (step.y > point.y) {
      bottom = std::min(bottom, step.y - 1);
    } else if (step.y < point.y) {
      top = std::max(top, step.y + 1);
    }
  }
}

std::array<I2COORD, 2> POLY_STEP::slanted_top_corners() const {
  std::array<I2COORD, 2> corners{start, start};
  // Lies below any vertex's score, so the first vertex is taken.
  int left = kLeast;
  int right = kLeast;
  for (ChainStep step : steps()) {
    // Sideways distance counts twice as much as height. Vertex (14, 10) scores -38 and beats (10,
    // 20) with -40: being 10 higher outweighs lying 4 further right. On equal scores the earlier
    // vertex stays.
    if (-2 * step.x - step.y > left) {
      left = -2 * step.x - step.y;
      corners[0] = {step.x, step.y};
    }
    if (2 * step.x - step.y > right) {
      right = 2 * step.x - step.y;
      corners[1] = {step.x, step.y};
    }
  }
  return corners;
}

// The extremes passed in take part in the comparison, so calls for several outlines add up. A
// vertex on split_y counts for both halves.
void POLY_STEP::side_extremes(int split_y, SIDE_EXTREMES& extremes, bool prefer_lower) const {
  constexpr int kRight = 1, kLeft = -1, kUp = -1, kDown = 1;
  const int lower_side = prefer_lower ? kDown : kUp;
  for (ChainStep step : steps()) {
    if (step.y <= split_y) {
      take_outermost(extremes.upper_right, step, kRight, kUp);
      take_outermost(extremes.upper_left, step, kLeft, kUp);
    }
    if (step.y >= split_y) {
      take_outermost(extremes.lower_right, step, kRight, lower_side);
      take_outermost(extremes.lower_left, step, kLeft, lower_side);
    }
  }
}

double POLY_STEP::mean_vertex_x() const {
  int64_t sum = 0;
  for (ChainStep step : steps()) sum += step.x;
  // The outline must have steps. Every vertex weighs the same, so a long upright side pulls the
  // mean towards itself.
  return static_cast<double>(sum) / step_count;
}

// Adds to the sums instead of resetting them and returns the number of vertices, so a caller can
// gather several outlines before dividing.
int POLY_STEP::vertex_moments(VERTEX_SUMS& sums) const {
  for (ChainStep step : steps()) {
    sums.x += step.x;
    sums.y += step.y;
    sums.xx += step.x * step.x;
    sums.yy += step.y * step.y;
  }
  return step_count;
}

}  // namespace tevk
