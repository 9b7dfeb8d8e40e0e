#include "engine/chop/vector/turning_points.h"

#include "engine/chop/vector/inner_outlines.h"

namespace tevk {
namespace {

/// A level stretch of an outline, with the way up or down that led to it.
struct LevelRun {
  I2COORD start;
  int length = 0;
  int way = 0;  // of the last upright step: +1 down, -1 up
};

/// The stretch that runs over the start point.
LevelRun run_before_start(const OutlineVertices& vertices) {
  const std::span<const I2COORD> points = vertices.points();
  LevelRun run{points.front()};
  for (int i = static_cast<int>(points.size()) - 1; i >= 0; --i) {
    if (const int way = kStepY[*vertices.code(i)]; way != 0) {
      run.way = way;
      break;
    }
    run.start = points[i];
    ++run.length;
  }
  return run;
}

void add_turning_chops(const OutlineVertices& vertices, int long_run, bool inverted, DLIST<CHOP>& chops) {
  POLY_STEP& outline = vertices.outline();
  const bool is_inner = is_inner_outline(outline);
  const bool flipped = outline.test_flag(NodeFlag::hole) != inverted;
  const auto is_on_side = [&box = outline.box](I2COORD at) { return at.x == box.left || at.x == box.right; };
  const auto add = [&](I2COORD at, int side, bool ends_run, int step) {
    chops.append_at_end(make_chop(at, side, ends_run, outline, step));
  };
  LevelRun run = run_before_start(vertices);
  bool has_side_chop = run.length > 0 && is_on_side(run.start);  // one is enough where a hole touches its box
  const std::span<const I2COORD> points = vertices.points();
  const uint8_t* const codes = vertices.code(0);
  for (int i = 0; i < static_cast<int>(points.size()); ++i) {
    const int way = kStepY[codes[i]];
    const I2COORD at = points[i];
    if (way == 0) {
      if (run.length++ > 0) continue;
      run.start = at;
      has_side_chop = is_inner && is_on_side(at);
      if (has_side_chop) add(at, run.way, false, i);
      continue;
    }
    if (way == run.way && run.length == 0 && !is_inner) continue;
    const bool reaches_side = is_inner && !has_side_chop && is_on_side(at);
    // Whether there is white in front of the stretch, so that characters may part here.
    const bool faces_gap = flipped != ((at.x > run.start.x) != (run.way > 0));
    const bool turns = way != run.way;
    if (faces_gap && (turns || run.length > long_run) && !has_side_chop) {
      add(run.start, run.way, false, i - run.length);
    }
    if (turns) {
      if (faces_gap) add(at, run.way, true, i);
      if (reaches_side && !faces_gap) add(at, run.way, false, i);
      has_side_chop = has_side_chop || reaches_side;
      run.way = way;
    } else if (run.length > long_run) {
      if (!faces_gap) add(at, -run.way, true, i);
    } else if (reaches_side) {
      add(at, -run.way, false, i);
      has_side_chop = true;
    }
    run.length = 0;
  }
}

}  // namespace

void find_turning_chops(const NestedVertices& outlines, int long_run, DLIST<CHOP>& chops) {
  add_turning_chops(outlines.outer(), long_run, false, chops);
  if (is_inner_outline(outlines.outer().outline())) return;
  for (const OutlineVertices& inner : outlines.inner()) add_turning_chops(inner, long_run, true, chops);
}

}  // namespace tevk
