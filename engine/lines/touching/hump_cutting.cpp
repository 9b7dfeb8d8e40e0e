/*
 * Cuts the runs of a lower edge where the outline bulges below the fitted line near a gap in the
 * upper edge. One pass takes the gaps from left to right while run_ keeps pace on the lower edge,
 * so both lists must be in order of x. For each gap it picks a stretch of the run, finds the
 * largest hump there, moves the hump's ends up and tests its shape before cutting. Rows count
 * downwards, so a larger y lies lower.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/lines/touching/working_edge.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kSmallGap = 30;  // steps that the upper edge makes between two runs without a character there
constexpr int kRefinementSteps = 10;
constexpr int kSureHeight = 3;  // pixels of a hump
constexpr int kMinWidth = 5;    // of one that is a pixel lower

/// What bulges below a run, from left to right.
struct Hump {
  // Starts as the first vertex more than a pixel below the line; refine() may then move it left
  // and up.
  TurnedVertex first;
  TurnedVertex end;  // back on the line
  // Depths summed over vertices, not columns, so an upright stretch adds to it at each of its
  // steps.
  double area = 0;
};

class HumpCutter {
 public:
  HumpCutter(const WorkingEdge& upper, const WorkingEdge& lower)
      : upper_(upper), lower_(lower), run_(lower.runs().front()) {}

  void run() {
    for (LINE_SEGMENT* left = upper_.runs().front(); left && run_; left = upper_.runs().next_of(left)) {
      if (run_is_cancelled()) return;
      const LINE_SEGMENT* right = upper_.runs().next_of(left);
      if (!right) return;
      const int from = upper_.right(*left).x();
      const int to = upper_.left(*right).x();
      if (from == to) continue;
      // The step count only means something on one outline, so runs of different outlines skip
      // this test.
      if (left->outline == right->outline && upper_.steps_between(*left, *right) < kSmallGap) continue;
      while (run_ && lower_.right(*run_).x() < from) run_ = lower_.runs().next_of(run_);
      if (run_) cut_below(from, to);
    }
  }

 private:
  /// Looks below a gap of the upper edge.
  void cut_below(int from, int to) {
    const std::optional<TurnedVertex> begin = scan_begin(from);
    const std::optional<TurnedVertex> end = scan_end(to);
    if (!begin || !end) return;
    lower_.draw(begin->point(), end->point(), pen::lime);
    std::optional<Hump> hump = largest_hump(*begin, *end);
    if (!hump || hump->area < touchline_touchchar_MinHupSize) return;
    refine(*hump);
    if (!is_worth_cutting(*hump, from, to)) return;
    const bool forward = lower_.runs_right();
    // cut() takes its two places in the outline's order, which goes from right to left on an edge
    // that runs left.
    const CutRun left = lower_.cut(*run_, forward ? hump->first : hump->end, forward ? hump->end : hump->first);
    lower_.draw(hump->first.point(), hump->end.point(), pen::wine);
    // A run that is wholly covered stays in the list after cut(), so it is dropped here and run_
    // becomes the next one, or null.
    if (left == CutRun::nothing) run_ = lower_.drop(run_);
  }

  /// Where the look begins: half a window left of the gap. The run must reach beyond it.
  std::optional<TurnedVertex> scan_begin(int gap) const {
    const TurnedVertex left = lower_.left(*run_);
    int limit = gap - touchline_touchchar_DistanceFromGap;
    if (left.x() >= limit) {
      // Only the first run may begin nearer than the set distance, and it must still begin left of
      // the gap. The gap itself is then the limit.
      if (run_ != lower_.runs().front() || left.x() >= gap) return {};
      limit = gap;
    }
    TurnedVertex at = left;
    const int far_end = lower_.right(*run_).index();
    for (; at.x() < limit; lower_.go_right(at)) {
      if (at.index() == far_end) return {};
    }
    // The window is clipped at the run's end. If it were 40 wide, a run from x 90 with the limit
    // met at 100 would give (100 + 90) / 2 = 95, not 80.
    const int middle = (at.x() + std::max(left.x(), at.x() - touchline_touchchar_MeanCalculatingLength)) / 2;
    while (at.x() > middle && at.index() != left.index()) lower_.go_left(at);
    return at;
  }
  std::optional<TurnedVertex> scan_end(int gap) const {
    const TurnedVertex right = lower_.right(*run_);
    int limit = gap + touchline_touchchar_DistanceFromGap;
    if (right.x() <= limit) {
      // The mirrored allowance, for the last run only.
      if (run_ != lower_.runs().back() || right.x() <= gap) return {};
      limit = gap;
    }
    TurnedVertex at = right;
    const int far_end = lower_.left(*run_).index();
    for (; at.x() > limit; lower_.go_left(at)) {
      if (at.index() == far_end) return {};
    }
    const int middle = (at.x() + std::min(right.x(), at.x() + touchline_touchchar_MeanCalculatingLength)) / 2;
    while (at.x() < middle && at.index() != right.index()) lower_.go_right(at);
    return at;
  }

  // Depths of 0, 2, 3, 1 open a hump at the 2 and close it at the 1, with an area of 5. A hump
  // still open where the look ends isn't reported, as it has no end on the line.
  std::optional<Hump> largest_hump(TurnedVertex at, const TurnedVertex& end) const {
    std::optional<Hump> largest;
    std::optional<Hump> open;
    const int last = lower_.right(*run_).index();
    for (;; lower_.go_right(at)) {
      const double depth = at.y() - lower_.height_at(at.x());
      if (depth > 1) {
        if (!open) open = Hump{at, at, 0};
        open->area += depth;
      } else if (open) {
        open->end = at;
        if (open->area > touchline_touchchar_MinHupSize && (!largest || open->area > largest->area)) largest = open;
        open.reset();
      }
      // The run's own right end also stops the walk, in case `end` isn't met before it.
      if (at.index() == end.index() || at.index() == last) return largest;
    }
  }

  /// Moves the ends of a hump up to the highest points near them.
  void refine(Hump& hump) const {
    TurnedVertex at = hump.first;
    const int left = lower_.left(*run_).index();
    for (int i = 0; i < kRefinementSteps && at.index() != left; ++i) {
      lower_.go_left(at);
      // Only a strictly higher vertex replaces the end, so of equally high ones the nearest to the
      // hump is kept.
      if (at.y() < hump.first.y()) hump.first = at;
    }
    at = hump.end;
    const int right = lower_.right(*run_).index();
    for (int i = 0; i < kRefinementSteps && at.index() != right; ++i) {
      lower_.go_right(at);
      if (at.y() < hump.end.y()) hump.end = at;
    }
  }

  bool is_worth_cutting(const Hump& hump, int gap_from, int gap_to) const {
    int top = hump.first.y();
    int bottom = top;
    int upright_steps = 0;
    for (TurnedVertex at = hump.first; at.index() != hump.end.index();) {
      const int row = at.y();
      const bool is_first = at == hump.first;
      lower_.go_right(at);
      top = std::min(top, at.y());
      bottom = std::max(bottom, at.y());
      // Counts changes of row inside the hump; its first and last steps are left out.
      upright_steps += at.y() != row && !is_first && at.index() != hump.end.index();
    }
    const int height = bottom - top;
    // Rows 10 to 13 give a height of 3 and are cut at once, 10 to 11 give 1 and never are. Only a
    // height of 2 goes on to the tests below.
    if (height != kSureHeight - 1) return height >= kSureHeight;

    const int width = hump.end.x() - hump.first.x();
    if (width < kMinWidth) return false;
    const bool meets_gap = hump.first.x() <= gap_to && hump.end.x() >= gap_from;
    // A low hump beside the gap may be no wider than the gap; one that overlaps it in x may.
    if (!meets_gap && width > gap_to - gap_from) return false;
    // An edge that goes on level at the ends of the hump isn't broken there.
    const Direction way = lower_.runs_right() ? EAST : WEST;
    // The direction codes follow the outline, so on an edge that runs left the cut starts at the
    // hump's right end.
    const TurnedVertex& cut_start = lower_.runs_right() ? hump.first : hump.end;
    const TurnedVertex& cut_end = lower_.runs_right() ? hump.end : hump.first;
    return cut_start.leaving_code() != way && cut_end.arriving_code() != way && upright_steps >= 2;
  }

  const WorkingEdge& upper_;
  const WorkingEdge& lower_;
  LINE_SEGMENT* run_;  // of the lower edge, below the present gap
};

}  // namespace

void cut_crossing_humps(const WorkingEdge& upper, const WorkingEdge& lower) { HumpCutter(upper, lower).run(); }

}  // namespace tevk
