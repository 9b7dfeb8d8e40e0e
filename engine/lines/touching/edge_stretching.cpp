#include <utility>

#include "engine/lines/touching/working_edge.h"
#include "engine/params/lines.h"

namespace tevk {
namespace {

enum class Side { start, end };

/// The ends of an edge's runs, written once for both sides.
class RunEnds {
 public:
  explicit RunEnds(const WorkingEdge& edge) : edge_(edge) {}

  void stretch_all() const {
    for (LINE_SEGMENT* run = edge_.runs().front(); run;) run = stretch(run);
  }
  void trim_all() const {
    for (LINE_SEGMENT* run = edge_.runs().front(); run;) {
      LINE_SEGMENT* next = edge_.runs().next_of(run);
      if (trim(*run, Side::start) && trim(*run, Side::end)) {
        run = next;
      } else {
        run = edge_.drop(run);
      }
    }
  }

 private:
  TurnedVertex vertex(const LINE_SEGMENT& run, Side side) const {
    return side == Side::start ? edge_.start(run) : edge_.end(run);
  }
  static Side other(Side side) { return side == Side::start ? Side::end : Side::start; }
  LINE_SEGMENT* neighbour(const LINE_SEGMENT& run, Side side) const {
    return side == Side::start ? edge_.before(run) : edge_.behind(run);
  }
  static void outwards(TurnedVertex& at, Side side) { side == Side::start ? at.backward() : at.forward(); }
  static void inwards(TurnedVertex& at, Side side) { side == Side::start ? at.forward() : at.backward(); }
  void move(LINE_SEGMENT& run, Side side, const TurnedVertex& to) const {
    side == Side::start ? edge_.move_start(run, to) : edge_.move_end(run, to);
  }

  /// Returns the run to go on with: another one, or the one that this was joined to.
  LINE_SEGMENT* stretch(LINE_SEGMENT* run) const {
    if (!edge_.runs_right()) run = edge_.join_near(run);
    if (LINE_SEGMENT* joined = stretch_end(run, Side::start)) return joined;
    if (edge_.runs_right()) {
      LINE_SEGMENT* joined = edge_.join_near(run);
      if (joined != run && joined == edge_.runs().back()) return joined;
      run = joined;
    }
    if (LINE_SEGMENT* joined = stretch_end(run, Side::end)) return joined;
    return edge_.runs().next_of(run);
  }

  /// Moves an end out along the outline as long as that doesn't go down. Where it comes to the next run, the two are
  /// joined and the whole is returned.
  LINE_SEGMENT* stretch_end(LINE_SEGMENT* run, Side side) const {
    LINE_SEGMENT* next = neighbour(*run, side);
    const TurnedVertex end = vertex(*run, side);
    const int row = edge_.row_at(end.x());
    if (!next || row < end.y()) return nullptr;
    TurnedVertex at = end;
    outwards(at, side);
    if (at.y() > end.y()) return nullptr;

    const TurnedVertex goal = vertex(*next, other(side));
    const bool same_outline = next->outline == run->outline;
    int steps = 0;
    for (; at.y() <= end.y() && steps < touchline_touchchar_MaxStretchSize; outwards(at, side), ++steps) {
      if (at.x() == goal.x() && (!same_outline || at.point() == goal.point())) break;
    }
    if (same_outline && at.point() == goal.point()) {
      return (side == Side::start) == edge_.runs_right() ? edge_.join(next, run) : edge_.join(run, next);
    }
    if (steps == touchline_touchchar_MaxStretchSize) return nullptr;
    if (at.y() > end.y()) inwards(at, side);
    move(*run, side, at);
    return nullptr;
  }

  bool lies_below(const TurnedVertex& at) const { return at.y() > edge_.height_at(at.x()) + 1; }

  /// Moves an end that lies below the line in to where the outline comes up to it. False when nothing of the run does.
  bool trim(LINE_SEGMENT& run, Side side) const {
    const TurnedVertex end = vertex(run, side);
    if (!neighbour(run, side) || end.y() <= edge_.row_at(end.x()) + 1) return true;
    const TurnedVertex far_end = vertex(run, other(side));
    TurnedVertex at = end;
    TurnedVertex highest = end;
    bool reached_far_end = at.index() == far_end.index();
    for (int steps = 0; !reached_far_end && steps < touchline_touchchar_MaxTruncSize; ++steps) {
      inwards(at, side);
      reached_far_end = at.index() == far_end.index();
      if (reached_far_end || at.y() >= highest.y()) continue;
      highest = at;
      if (at.y() <= edge_.height_at(at.x())) break;
    }
    if (reached_far_end) return !lies_below(end) || !lies_below(far_end);
    if (highest.y() < end.y()) move(run, side, highest);
    return true;
  }

  const WorkingEdge& edge_;
};

}  // namespace

void stretch_and_trim(const WorkingEdge& lower) {
  const RunEnds ends(lower);
  ends.stretch_all();
  ends.trim_all();
}

}  // namespace tevk
