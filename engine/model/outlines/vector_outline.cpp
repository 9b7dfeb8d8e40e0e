/*
 * Stores a polygon as a start and the steps from corner to corner, and keeps its box, area, length
 * and flags in line with them. New shapes, whether given as steps, corners or a rectangle, go
 * through set_steps, which removes empty steps and spikes, measures the rest and joins straight
 * runs. Copying and rotating take over steps that have been through this already.
 */
#include "engine/model/outlines/vector_outline.h"

#include <algorithm>
#include <cmath>

#include "host/base/numbers.h"

namespace tevk {
namespace {

// A zero step is parallel to everything.
bool are_parallel(I2COORD a, I2COORD b) { return a.x * b.y == b.x * a.y; }
bool is_reversal(I2COORD a, I2COORD b) {
  return are_parallel(a, b) && static_cast<int64_t>(a.x) * b.x + static_cast<int64_t>(a.y) * b.y < 0;
}

int length_of(I2COORD step) {
  int64_t square = static_cast<int64_t>(step.x) * step.x + static_cast<int64_t>(step.y) * step.y;
  if (square < static_cast<int64_t>(sqrt_tab.size())) return sqrt_tab[static_cast<std::size_t>(square)];
  return static_cast<int>(std::sqrt(static_cast<float>(square)));
}

struct Figures {
  int64_t twice_area = 0;
  int length = 0;
  I2BOX box;
};

/// None when a step goes back along the one before.
std::optional<Figures> measure(I2COORD start, std::span<const I2COORD> steps) {
  // Begins with the last step as the one before, so a spike across the start is found as well. The
  // area is summed from cross products relative to the start: going down 3, right 4, up 3 and left
  // 4 gives 12 + 12 = 24, twice the area, with a positive sign.
  Figures figures;
  figures.box |= start;
  if (steps.empty()) return figures;
  I2COORD previous = steps.back();
  for (VectorEdge edge : VectorWalk(steps, start)) {
    I2COORD step(edge.dx, edge.dy);
    if (is_reversal(previous, step)) return std::nullopt;
    figures.twice_area +=
        static_cast<int64_t>(edge.dx) * (edge.y - start.y) - static_cast<int64_t>(edge.dy) * (edge.x - start.x);
    figures.length += length_of(step);
    figures.box |= I2COORD(edge.x, edge.y);
    previous = step;
  }
  return figures;
}

/// Shortens steps by those that go back along them.
std::span<I2COORD> cancel_reversals(std::span<I2COORD> steps) {
  // Works in place, as the write position never passes the read position. A longer step back turns
  // the kept one round: (5,0) and (-8,0) leave (-3,0), which may now run against the step before
  // it.
  std::size_t kept = 0;
  for (I2COORD step : steps) {
    if (kept == 0 || !is_reversal(steps[kept - 1], step)) {
      steps[kept++] = step;
    } else if ((steps[kept - 1] += step) == I2COORD()) {
      --kept;
    }
  }
  return steps.first(kept);
}

/// The same for the last and the first steps: the start moves out of the spike between them.
std::span<I2COORD> cancel_round_start(std::span<I2COORD> steps, I2COORD& start) {
  while (steps.size() > 1 && is_reversal(steps.back(), steps.front())) {
    if (steps.front() == -steps.back()) {
      start += steps.front();
      steps = steps.subspan(1, steps.size() - 2);
    } else {
      // With start (10,0), last step (3,0) and first step (-5,0), the start moves to (7,0) and the
      // first step becomes (-2,0), which still ends at (5,0).
      start -= steps.back();
      steps.front() += steps.back();
      steps = steps.first(steps.size() - 1);
    }
  }
  return steps;
}

// Expects steps without reversals, so that parallel neighbours point the same way and add up. The
// last and first steps aren't joined, so the start may lie within an edge.
std::span<I2COORD> join_runs(std::span<I2COORD> steps) {
  std::size_t kept = 0;
  for (I2COORD step : steps) {
    if (kept > 0 && are_parallel(steps[kept - 1], step)) {
      steps[kept - 1] += step;
    } else {
      steps[kept++] = step;
    }
  }
  return steps.first(kept);
}

}  // namespace

// Leaves the contents of the step array to the caller, who must fill in `count` steps afterwards.
void POLY_VECT::init(I2COORD first, const I2BOX& frame, int signed_area, int length, int count) {
  if (count != step_count || !steps_) steps_ = std::make_unique<I2COORD[]>(static_cast<std::size_t>(count));
  start = first;
  box = frame;
  area = signed_area;
  length_ = length;
  step_count = count;
  depth = 0;
}

int POLY_VECT::set_steps(I2COORD first, std::span<const I2COORD> steps) {
  std::vector<I2COORD> work;
  work.reserve(steps.size());
  // A zero step between two opposite ones would hide the spike from the comparison of neighbours.
  // The copy also lets `steps` view this outline's own array, which init may replace.
  std::ranges::copy_if(steps, std::back_inserter(work), [](I2COORD step) { return step != I2COORD(); });

  std::span<I2COORD> kept = work;
  // Cancelling can bring new opposites together, so measuring repeats until it finds none. Each
  // round removes at least one step.
  std::optional<Figures> figures;
  while (!(figures = measure(first, kept))) kept = cancel_round_start(cancel_reversals(kept), first);
  kept = join_runs(kept);

  init(first, figures->box, static_cast<int>(figures->twice_area / 2), figures->length, static_cast<int>(kept.size()));
  std::ranges::copy(kept, steps_.get());
  // Takes the sign from the doubled area, since halving -1 gives 0.
  set_flag(NodeFlag::hole, figures->twice_area < 0);
  set_flag(NodeFlag::centre_tested, false);
  return step_count;
}

// The last step leads back to the first corner; there must be at least one corner.
int POLY_VECT::set_corners(std::span<const I2COORD> corners) {
  std::vector<I2COORD> steps;
  for (std::size_t i = 0; i < corners.size(); ++i) steps.push_back(corners[(i + 1) % corners.size()] - corners[i]);
  return set_steps(corners.front(), steps);
}

int POLY_VECT::copy(const POLY_VECT& source) {
  init(source.start, source.box, source.area, source.length_, source.step_count);
  std::ranges::copy(source.steps(), steps_.get());
  // Set after init, which puts the depth back to 0. The children of this outline stay as they are.
  parent = source.parent;
  depth = source.depth;
  flags_ = source.flags_;
  color_ = source.color_;
  return step_count;
}

void POLY_VECT::set_rect(I2COORD first, I2COORD corner) {
  I2COORD size = corner - first;
  // Down, right, up, left gives a positive area when `corner` lies below and to the right of
  // `first`. If just one of the two directions is reversed, the area turns negative and the
  // outline is flagged as a hole.
  const I2COORD sides[] = {{0, size.y}, {size.x, 0}, {0, -size.y}, {-size.x, 0}};
  set_steps(first, sides);
}

std::optional<I2BOX> POLY_VECT::as_rectangle() const {
  if (step_count != 4) return std::nullopt;
  std::span<const I2COORD> sides = steps();
  int flat = sides[0].y == 0 ? 0 : 1;  // the first horizontal side
  int upright = 1 - flat;
  if (sides[flat].y != 0 || sides[flat + 2].y != 0 || sides[upright].x != 0 || sides[upright + 2].x != 0) {
    return std::nullopt;
  }
  // Two neighbouring sides lead from the start to the opposite corner.
  return I2BOX(start, start + sides[flat] + sides[upright]);
}

void POLY_VECT::rotate(Turn turn, I2COORD extent, bool with_children) {
  rotate_frame(turn, extent);
  for (I2COORD& step : std::span(steps_.get(), steps().size())) {
    // Steps are differences, so the extent doesn't enter. With y downwards, a turn to the right
    // makes (1,0) into (0,1).
    step = turn == Turn::Right ? I2COORD(-step.y, step.x) : I2COORD(step.y, -step.x);
  }
  if (with_children) rotate_children(turn, extent);
}

}  // namespace tevk
