#include "engine/lines/touching/touching_edges.h"

#include <cmath>
#include <cstdlib>

#include "engine/lines/touching/working_edge.h"
#include "host/image/debug_window.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kStray = 10;  // pixels; also half the width of the middle that is looked at

/// A quarter turn of a run or line. `frame`: what the page measured before.
template <class Run>
void turn_run(Run& run, I2COORD frame) {
  const bool was_level = std::abs(run.end.x - run.start.x) > std::abs(run.end.y - run.start.y);
  if (was_level) run.offset = static_cast<float>(frame.y) - run.offset;
  run.start = run.start.rotate_right(frame);
  run.end = run.end.rotate_right(frame);
  run.start_f = run.start_f.rotate_right(frame);
  run.end_f = run.end_f.rotate_right(frame);
}

void turn_line(SEGMENT_LINE& line, I2COORD frame) {
  line.box = line.box.rotate_right(frame);
  turn_run(line, frame);
  for (LINE_SEGMENT* run : line.segments) turn_run(*run, frame);
}

double mean_height(const SEGMENT_LINE& line) {
  double sum = 0;
  for (const LINE_SEGMENT* run : line.segments) sum += run->start.y + run->end.y;
  return sum / (2.0 * static_cast<double>(line.segments.size()));
}

enum class Middle { near, off, empty };

/// How the outline lies to an edge's fitted line in its middle.
Middle look_at_middle(const WorkingEdge& edge) {
  const F4COORD centre = (edge.line().start_f + edge.line().end_f) / 2;
  const int from = static_cast<int>(centre.x - kStray);
  const int to = from + 2 * kStray;
  int points = 0;
  double sum = 0;
  for (const LINE_SEGMENT* run : edge.runs()) {
    if (edge.left(*run).x() > to) break;
    if (edge.right(*run).x() < from) continue;
    const int end = edge.end(*run).index();
    TurnedVertex at = edge.start(*run);
    auto is_before = [&] { return edge.runs_right() ? at.x() < from : at.x() > to; };
    while (at.index() != end && is_before()) at.forward();
    for (; at.index() != end && at.x() >= from && at.x() <= to; at.forward()) {
      ++points;
      sum += at.y();
    }
  }
  if (points == 0) return Middle::empty;
  return std::abs(sum / points - centre.y) <= kStray ? Middle::near : Middle::off;
}

/// Drops all runs of a pair that isn't where its fitted lines are.
bool drop_stray_pair(const WorkingEdge& first, const WorkingEdge& second) {
  const Middle a = look_at_middle(first);
  const Middle b = look_at_middle(second);
  if (a == Middle::near || b == Middle::near || (a == Middle::empty && b == Middle::empty)) return false;
  for (const WorkingEdge* edge : {&first, &second}) {
    edge->draw(edge->line().start, edge->line().end, pen::olive);
    free_line_segment_list(edge->runs());
  }
  return true;
}

/// Whether an edge lies on the wrong side of the other at one of their ends.
bool edges_cross(const SEGMENT_LINE& first, const SEGMENT_LINE& second, bool second_is_lower) {
  const int right = second.segments.back()->start.y - first.segments.back()->end.y;
  const int left = second.segments.front()->end.y - first.segments.front()->start.y;
  return second_is_lower ? right < 0 || left < 0 : right > 0 || left > 0;
}

/// Works on the lower one of two level edges; the outline runs right along the first and left along the second.
void improve_lower_edge(SEGMENT_LINE& first_line, SEGMENT_LINE& second_line, int turns, MANWIN* window) {
  for (SEGMENT_LINE* line : {&first_line, &second_line}) {
    line->segments.sort([](const LINE_SEGMENT* a, const LINE_SEGMENT* b) { return a->start.x - b->start.x; });
    if (line->segments.empty()) return;
  }
  const WorkingEdge first(first_line, turns, true, window);
  const WorkingEdge second(second_line, turns, false, window);
  first.draw_runs();
  second.draw_runs();
  const bool second_is_lower = mean_height(second_line) > mean_height(first_line);
  const WorkingEdge& upper = second_is_lower ? first : second;
  const WorkingEdge& lower = second_is_lower ? second : first;
  const std::optional<int> first_row = find_line_row(first);
  const std::optional<int> second_row = first_row ? find_line_row(second) : std::nullopt;
  if (edges_cross(first_line, second_line, second_is_lower)) return;

  for (LINE_SEGMENT* run = upper.runs().front(); run;) run = upper.runs().next_of(upper.join_near(run));
  stretch_and_trim(lower);
  if (!drop_stray_pair(first, second)) cut_crossing_humps(upper, lower);
  if (!second_row) return;
  snap_segments_to_row(first, *first_row);
  snap_segments_to_row(second, *second_row);
}

}  // namespace

void improve_touching_characters(TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line) {
  I2COORD frame = work.image->size();
  for (int turns = 0; turns < 4; ++turns) {
    if (turns % 2 == (is_horizontal(d) ? 0 : 1)) {
      const bool as_it_stands = turns < 2;
      improve_lower_edge(as_it_stands ? line : *line.partner, as_it_stands ? *line.partner : line, turns,
                         work.pass_windows[turns].get());
    }
    turn_line(line, frame);
    turn_line(*line.partner, frame);
    std::swap(frame.x, frame.y);
  }
}

}  // namespace tevk
