/*
 * Finds the one pixel row that a nearly level edge follows, and trims the edge's runs to that row.
 * find_line_row() only reads, and its caller asks for the row before the runs are reshaped;
 * snap_segments_to_row() comes last and changes the list and the ends of its runs.
 */
#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/lines/touching/working_edge.h"

namespace tevk {
namespace {

constexpr int kMostSlant = 2;  // rows
constexpr int kLongStretch = 30;
constexpr int kShortStretch = 5;

// For rows from 0 up this rounds halves up: 7.4 gives 7 and 7.5 gives 8.
int truncated_row(float y) { return static_cast<int>(y + 0.5F); }

/// Calls `visit` for the vertices of a run but the last.
template <class Visit>
void for_vertices(const WorkingEdge& edge, const LINE_SEGMENT& run, Visit visit) {
  const int end = edge.end(run).index();
  for (TurnedVertex at = edge.start(run); at.index() != end; at.forward()) visit(at);
}

/// The row on which most points of a slightly slanted edge lie.
std::optional<int> fullest_row(const WorkingEdge& edge, int top) {
  std::array<int, kMostSlant + 1> rows{};
  int points = 0;
  for (const LINE_SEGMENT* run : edge.runs()) {
    for_vertices(edge, *run, [&](const TurnedVertex& at) {
      const int row = at.y() - top;
      if (row >= 0 && row <= kMostSlant) ++rows[row];
      // Points outside the three rows count too, so the winner needs more than half of the whole
      // edge. Without points the result is empty.
      ++points;
    });
  }
  const auto fullest = std::ranges::max_element(rows);
  if (*fullest <= points / 2) return {};
  return top + static_cast<int>(fullest - rows.begin());
}

// Adds up level stretches on the row; one of over 30 steps counts in both sums. With a width of
// 100 and 110 points, the long ones must exceed 71.5 and both kinds together 93.5.
bool runs_along_row(const WorkingEdge& edge, int row) {
  const Direction way = edge.runs_right() ? EAST : WEST;
  int in_long = 0, in_short = 0, total = 0;
  for (const LINE_SEGMENT* run : edge.runs()) {
    int stretch = 0, stretch_row = 0;
    auto close = [&] {
      if (stretch_row == row && stretch > kLongStretch) in_long += stretch;
      if (stretch_row == row && stretch > kShortStretch) in_short += stretch;
      stretch = 0;
    };
    for_vertices(edge, *run, [&](const TurnedVertex& at) {
      ++total;
      if (at.leaving_code() != way) return close();
      stretch_row = at.y();
      ++stretch;
    });
    // A stretch that reaches the end of the run has met no turn to close it.
    close();
  }
  const int width = std::abs(edge.line().end.x - edge.line().start.x);
  return in_long > 0.6 * width && in_short > 0.8 * width && in_long > 0.65 * total && in_short > 0.85 * total;
}

}  // namespace

std::optional<int> find_line_row(const WorkingEdge& edge) {
  const int start = truncated_row(edge.line().start_f.y);
  const int end = truncated_row(edge.line().end_f.y);
  if (std::abs(start - end) > kMostSlant) return {};
  // Ends at 40.6 and 42.3 become rows 41 and 42, so the points decide.
  const std::optional<int> row = start == end ? start : fullest_row(edge, std::min(start, end));
  return row && runs_along_row(edge, *row) ? row : std::nullopt;
}

void snap_segments_to_row(const WorkingEdge& edge, int row) {
  for (LINE_SEGMENT* run = edge.runs().front(); run;) {
    const int end = edge.end(*run).index();
    TurnedVertex at = edge.start(*run);
    while (at.index() != end && at.y() != row) at.forward();
    if (at.index() == end) {
      run = edge.drop(run);
      continue;
    }
    if (at.index() != edge.start(*run).index()) edge.move_start(*run, at);
    // `at` stops one vertex past the row, but the cut has to begin on it.
    TurnedVertex last_on_row = at;
    for (; at.index() != end && at.y() == row; at.forward()) last_on_row = at;
    if (at.index() == end) {
      run = edge.runs().next_of(run);
      continue;
    }
    while (at.index() != end && at.y() != row) at.forward();
    // `at` is back on the row or at the run's end; in the latter case the cut takes off the tail.
    if (edge.cut(*run, last_on_row, at) == CutRun::nothing) {
      edge.drop(run);
      return;
    }
  }
}

}  // namespace tevk
