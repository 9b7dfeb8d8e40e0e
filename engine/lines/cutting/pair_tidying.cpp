/*
 * Turns the runs found for one edge of a line into a tidy chain of stretches on the outlines. Runs
 * off the line are dropped, the ends of the others are moved to steps in the line's direction,
 * gaps are filled with further runs read from the root outline and its children, and runs that
 * follow each other are joined. Filling and joining rely on runs of one outline standing together
 * in the order of their indices, so the sort comes first and the filler inserts each new run at
 * its place. Runs that are dropped or absorbed are deleted at once.
 */
#include "engine/lines/cutting/pair_tidying.h"

#include <cmath>
#include <cstdlib>
#include <memory>
#include <optional>
#include <vector>

#include "engine/lines/edges/outline_stretches.h"
#include "engine/lines/edges/outline_vertex.h"
#include "engine/lines/line_views.h"
#include "engine/run/run_state.h"
#include "host/base/log.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit INT_THRESHOLD trace_segments{0};
constexpr int kFittedRun = 5815;  // in the trace

constexpr int kMinGap = 5;          // pixels between runs; shorter gaps aren't searched
constexpr int kSureJoin = 5;        // steps between runs; over fewer they are joined whatever lies there
constexpr int kMostGapRuns = 1000;  // in one line; more of them are noise, and each is held against all others
constexpr float kPointRun = 0.45F;  // pixels that a run without an extent is taken to have

int city_length(const LINE_SEGMENT& segment) { return distance_manhattan(segment.start, segment.end); }

/// Drops runs that lie aside of the one before, or of a longer one behind them.
void drop_stray_segments(double tolerance, DLIST<LINE_SEGMENT>& segments) {
  auto agree = [&](const LINE_SEGMENT& a, const LINE_SEGMENT& b) { return std::abs(a.offset - b.offset) <= tolerance; };
  const LINE_SEGMENT* kept = segments.front();
  LINE_SEGMENT* segment = kept ? segments.next_of(kept) : nullptr;
  while (segment) {
    LINE_SEGMENT* next = segments.next_of(segment);
    if (!next) return;
    // With a tolerance of 3 and offsets 10, 30, 11 the middle run goes, as it is 20 away from the
    // kept one. With 10, 12, 16 it goes only if the third run is the longer one. The next run is
    // then held against the same `kept`. The first and the last run are never dropped.
    if (agree(*kept, *segment) && (agree(*next, *segment) || city_length(*next) <= city_length(*segment))) {
      kept = segment;
    } else {
      segments.remove(segment);
      delete segment;
    }
    segment = next;
  }
}

/// Moves the ends of a run inwards to steps that go on in its direction.
void snap_segment_ends(Direction d, OutlineVertex& start, OutlineVertex& end) {
  OutlineVertex first = start;
  auto is_clean_start = [&] {
    OutlineVertex behind = first;
    behind.forward();
    // A start is clean when its own step goes in the direction and the step after it doesn't turn
    // off at once; the end is tested the same way backwards.
    return first.leaving_code() == d && behind.leaving_code() != turned(d, 1);
  };
  while (first.index() < end.index() && !is_clean_start()) first.forward();
  OutlineVertex last = end;
  auto is_clean_end = [&] {
    OutlineVertex before = last;
    before.backward();
    return last.arriving_code() == d && before.arriving_code() != turned(d, -1);
  };
  while (last.index() > first.index() && !is_clean_end()) last.backward();
  // Without two clean steps in the right order the ends stay where they were, so a run is never
  // emptied or reversed here.
  if (last.index() <= first.index()) return;
  start = first;
  end = last;
}

void snap_segment(Direction d, LINE_SEGMENT& segment) {
  OutlineVertex start = start_of(segment);
  OutlineVertex end = end_of(segment);
  snap_segment_ends(d, start, end);
  set_start(segment, start);
  set_end(segment, end);
}

/// Fills the gaps of a line with runs that the search for edges left out.
class GapFiller {
 public:
  GapFiller(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line) : work_(work), direction_(d), line_(line) {
    collect_gaps();
  }

  void fill_from(POLY_STEP& outline) {
    std::optional<OutlineStretches> stretches;
    for (const I2BOX& gap : gaps_) {
      if (run_is_cancelled()) return;
      if (!gap.overlaps(outline.box)) continue;
      if (!stretches) stretches.emplace(outline);
      add_gap_runs(gap, outline, *stretches);
    }
  }
  bool has_gaps() const { return !gaps_.empty(); }

 private:
  void collect_gaps() {
    const DLIST<LINE_SEGMENT>& segments = line_.segments;
    const LINE_SEGMENT* first = segments.front();  // of an outline
    for (const LINE_SEGMENT* segment : segments) {
      const LINE_SEGMENT* next = segments.next_of(segment);
      const bool goes_on = next && next->outline == segment->outline;
      // An outline is closed, so behind its last run there is a gap back to its first. With a
      // single run `segment` is `first`, and no such gap is added.
      if (goes_on || segment != first) add_gap(segment->end, goes_on ? next->start : first->start);
      if (!goes_on) first = next;
    }
  }

  void add_gap(I2COORD from, I2COORD to) {
    if (along(direction_, to) - along(direction_, from) <= kMinGap) return;
    // A little further on the side of the ink.
    const int before = direction_ == EAST || direction_ == NORTH ? 2 : 1;
    // The box grows by three pixels across the line: for EAST a gap at y = 100 reaches from 98 to
    // 101, for WEST from 99 to 102.
    I2BOX gap(from, to);
    if (is_horizontal(direction_)) {
      gap.top -= before;
      gap.bottom += 3 - before;
    } else {
      gap.left -= before;
      gap.right += 3 - before;
    }
    gaps_.push_back(gap);
  }

  void add_gap_runs(const I2BOX& gap, POLY_STEP& outline, const OutlineStretches& stretches) {
    bool is_open = false;
    int start_index = 0;
    I2COORD start;
    int index = 0;
    auto close_run = [&](I2COORD end) {
      if (is_open) offer_gap_run(outline, {outline, start_index, start}, {outline, index, end});
      is_open = false;
    };
    for (int i = 0; i < stretches.count(); ++i) {
      // A stretch that doesn't touch the gap is passed over as a whole, but its length must still
      // be added, or the indices of later runs would be wrong.
      if (!gap.touches(stretches.box(i))) {
        close_run(stretches.start(i));
        index += stretches.length(i);
        continue;
      }
      for (const ChainStep step : stretches.steps(i)) {
        const I2COORD point(step.x, step.y);
        // Only leaving the gap or a step backwards ends a run. Sideways steps neither open nor
        // close one, so a run may climb small stairs.
        if (!gap.contains(point) || step.code == opposite(direction_)) {
          close_run(point);
        } else if (!is_open && step.code == direction_) {
          is_open = true;
          start_index = index;
          start = point;
        }
        ++index;
      }
    }
    // A run still open after the last step ends where the outline began, with `index` equal to the
    // number of steps walked.
    close_run(outline.start);
  }

  void offer_gap_run(POLY_STEP& outline, OutlineVertex start, OutlineVertex end) {
    if (offered_ == kMostGapRuns) return;
    snap_segment_ends(direction_, start, end);
    if (along(direction_, end.point() - start.point()) < 0) return;
    const F4COORD way = line_.end_f - line_.start_f;
    // Runs that begin beyond the line's end or finish before its start don't belong to it, even if
    // they lie in the box of a gap.
    if (F4COORD::dot(way, F4COORD(start.point()) - line_.end_f) > 0) return;
    if (F4COORD::dot(way, F4COORD(end.point()) - line_.start_f) < 0) return;
    ++offered_;

    auto run = std::make_unique<LINE_SEGMENT>();
    run->outline = &outline;
    set_start(*run, start);
    set_end(*run, end);
    DLIST<LINE_SEGMENT>& segments = line_.segments;
    // Finds the first run of this outline that doesn't end before the new one starts, or else the
    // place that keeps the order by outline.
    LINE_SEGMENT* place = segments.front();
    while (place && (place->outline == &outline ? place->end_index < run->start_index
                                                : compare_segments_by_outline(place, run.get()) < 0)) {
      place = segments.next_of(place);
    }
    if (!place || place->outline != &outline || run->end_index < place->start_index) {
      fit_gap_run(*run);
      place ? DLIST_ITERATOR<LINE_SEGMENT>(segments, place).insert(run.release())
            : segments.append_at_end(run.release());
      return;
    }
    // One new run can bridge several old ones: with 10 to 20 and 30 to 40 in the list, 15 to 35
    // touches both, so the second is absorbed into the first and deleted. The new run itself is
    // absorbed only where it reaches beyond `place`; it is freed on return.
    for (LINE_SEGMENT* next = segments.next_of(place);
         next && next->outline == &outline && next->start_index <= run->end_index; next = segments.next_of(place)) {
      absorb_segment(line_, *place, *next);
      segments.remove(next);
      delete next;
    }
    if (run->start_index < place->start_index || place->end_index < run->end_index) {
      fit_gap_run(*run);
      absorb_segment(line_, *place, *run);
    }
  }

  /// Lays a run's fitted ends on the line.
  void fit_gap_run(LINE_SEGMENT& run) const {
    const Direction d = direction_;
    const int last = end_of(run).index();
    int x = 0, y = 0, count = 0;
    // Both end vertices count, so even a run of a single vertex gives a count of 1 and the
    // division below is defined.
    for (OutlineVertex at = start_of(run);; at.forward()) {
      x += at.point().x;
      y += at.point().y;
      ++count;
      if (at.index() >= last) break;
    }
    const F4COORD mean(static_cast<float>(x) / count, static_cast<float>(y) / count);
    run.line = &line_;
    run.offset = offset_across(d, mean, work_.slope(d, across(d, mean)));
    const float start = along_axis(d, run.start);
    float end = along_axis(d, run.end);
    // A run without extent would have two equal fitted ends and no direction; it gets 0.45 pixels
    // in the direction of the line.
    if (start == end) end += d == EAST || d == SOUTH ? kPointRun : -kPointRun;
    run.start_f = point_on_line(d, line_, start);
    run.end_f = point_on_line(d, line_, end);
    if (trace_segments) global_log.trace_point(kFittedRun);
  }

  const TOUCHCHAR_WORK& work_;
  Direction direction_;
  SEGMENT_LINE& line_;
  std::vector<I2BOX> gaps_;
  int offered_ = 0;
};

void fill_line_gaps(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line, POLY_STEP& root) {
  GapFiller filler(work, d, line);
  if (!filler.has_gaps()) return;
  filler.fill_from(root);
  // Only direct children of the root are searched, and only those that are chains and overlap the
  // line's box. The gaps were collected once beforehand, so runs added from one outline don't
  // close them for the next.
  for (POLY_BASE* child : root.children) {
    if (child->kind == POLYT_STEP && child->box.overlaps(line.box)) filler.fill_from(*as_chain(child));
  }
}

/// Whether the outline goes from one run to the next without leaving the line.
bool path_keeps_to_line(Direction d, const LINE_SEGMENT& from, const LINE_SEGMENT& to, int steps) {
  // One pixel of play on either side: between runs at 50 and 52 the path may move from 49 to 53. A
  // single step backwards also breaks it.
  const auto [low, high] = std::minmax({across(d, from.end), across(d, to.start)});
  OutlineVertex at(*from.outline, from.end_index, from.end);
  for (const int end = from.end_index + steps; at.index() < end; at.forward()) {
    const int place = across(d, at.point());
    if (place < low - 1 || place > high + 1 || at.leaving_code() == opposite(d)) return false;
  }
  return true;
}

/// Joins runs that follow each other on an outline.
class SegmentJoiner {
 public:
  SegmentJoiner(Direction d, DLIST<LINE_SEGMENT>& segments) : direction_(d), segments_(segments) {}

  void run() {
    LINE_SEGMENT* first = segments_.front();  // of an outline
    LINE_SEGMENT* segment = first;
    while (segment) {
      LINE_SEGMENT* next = segments_.next_of(segment);
      if (!next || next->outline != segment->outline) {
        // The way from the last run to the first leads over the outline's start, hence the added
        // step count: with an end at 95, a start at 4 and 100 steps it is 4 - 95 + 100 = 9.
        const int steps = first->start_index - segment->end_index + segment->outline->step_count;
        if (segment != first && can_join(*segment, *first, steps)) join(segment, first);
        segment = first = next;
      } else if (!can_join(*segment, *next, next->start_index - segment->end_index)) {
        segment = next;
      } else {
        // Both neighbours are fetched before joining, as join may delete `segment` as well as
        // `next`. If it does, the run before gets another chance, now with the one behind; without
        // one, the run behind becomes the new `first`.
        LINE_SEGMENT* before = segment == first ? nullptr : segments_.previous_of(segment);
        LINE_SEGMENT* behind = segments_.next_of(next);
        if (join(segment, next)) continue;
        segment = before ? before : behind;
        if (!before) first = behind;
      }
    }
  }

 private:
  bool can_join(const LINE_SEGMENT& segment, const LINE_SEGMENT& next, int steps) const {
    if (along(direction_, next.start - segment.end) < 0) return false;
    return steps < kSureJoin || path_keeps_to_line(direction_, segment, next, steps);
  }

  /// False when nothing is left of the two.
  bool join(LINE_SEGMENT* segment, LINE_SEGMENT* next) {
    // When the second run ends where the first starts, the joined run would have no extent, so
    // both are deleted. This must be tested before the end is overwritten.
    const bool undo_each_other = segment->start == next->end;
    segment->end = next->end;
    segment->end_index = next->end_index;
    segment->end_f = next->end_f;
    drop(next);
    if (undo_each_other) drop(segment);
    return !undo_each_other;
  }
  void drop(LINE_SEGMENT* segment) {
    segments_.remove(segment);
    delete segment;
  }

  Direction direction_;
  DLIST<LINE_SEGMENT>& segments_;
};

}  // namespace

void tidy_line_segments(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line, POLY_STEP& root) {
  drop_stray_segments(is_horizontal(d) ? work.cluster_distance : kVerticalDistance, line.segments);
  for (LINE_SEGMENT* segment : line.segments) snap_segment(d, *segment);
  line.segments.sort(compare_segments_by_outline);
  fill_line_gaps(work, d, line, root);
  if (is_edge_shown(line)) show_segment_list("before join_segments", line.segments);
  SegmentJoiner(d, line.segments).run();
  recompute_line_length(d, line);
  // Worked out last, since filling may have added runs on the root and joining may have deleted
  // some.
  line.on_root = false;
  for (const LINE_SEGMENT* segment : line.segments) line.on_root |= segment->outline == &root;
}

}  // namespace tevk
