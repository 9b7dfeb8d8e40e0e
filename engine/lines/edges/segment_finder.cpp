/*
 * Searches an outline and its holes for edges. Runs are traced into four lists and used for the
 * slope estimate, then joined to lines, trimmed and classified one direction after the other.
 * Offsets and pairing follow once the lines of the four directions are there, and a cancel seen
 * before that frees the lines instead. SearchView shows the steps in debug windows if these are
 * switched on.
 */
#include "engine/lines/edges/segment_finder.h"

#include "engine/lines/edges/band_slopes.h"
#include "engine/lines/edges/edge_pairing.h"
#include "engine/lines/edges/run_tracing.h"
#include "engine/lines/edges/segment_clustering.h"
#include "engine/lines/line_views.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constinit INT_THRESHOLD trims_crooked_ends{1};

// Children that as_chain does not turn into a POLY_STEP are passed over.
void trace_runs(const TOUCHCHAR_WORK& work, POLY_STEP& root, LineSegments& segments) {
  trace_outline_segments(root, work.trace_tolerance, segments);
  for (POLY_BASE* child : root.children) {
    if (run_is_cancelled()) return;
    if (POLY_STEP* hole = as_chain(child)) trace_outline_segments(*hole, work.trace_tolerance, segments);
  }
}

/// What the search finds on an outline.
class SearchView {
 public:
  // Without the display setting both windows stay null, and the other methods then do nothing.
  SearchView(const TOUCHCHAR_WORK& work, const POLY_STEP& root) {
    if (!touchline_display_lists) return;
    show_outlines(*work.image, "outline", {{root, pen::red, pen::cyan - pen::red}});
    runs_ = open_debug_image_window("LINE_SEGMENTS");
    lines_ = open_debug_image_window("CROSSING_LINES");
  }
  ~SearchView() {
    if (runs_) runs_->update();
    if (lines_) lines_->update();
  }

  void add_runs(Direction d, const DLIST<SEGMENT_LINE>& lines) const {
    for (const SEGMENT_LINE* line : lines) {
      if (!runs_ || !is_edge_shown(*line)) continue;
      const std::string label = "LINE_SEGMENT=" + identity_of(line) + " (dir=" + std::to_string(d) + ")";
      show_segment_list(label, line->segments, runs_.get());
    }
  }
  void add_lines(Direction d, const DLIST<SEGMENT_LINE>& lines) const {
    if (!lines_) return;
    lines_->pen_color(d == EAST || d == NORTH ? pen::cyan : pen::red);
    lines_->text_size(4);
    for (const SEGMENT_LINE* line : lines) {
      lines_->move(line->start.x, line->start.y);
      lines_->draw(line->end.x, line->end.y);
      lines_->text(line->start.x, line->start.y, identity_of(line));
    }
  }

 private:
  std::unique_ptr<MANWIN> runs_;
  std::unique_ptr<MANWIN> lines_;
};

// The narrow round comes first, so that the full distance is applied to lines with averaged
// offsets instead of single runs. A cluster distance of 6 gives rounds of 3 and 6. The first one
// empties `segments`.
void join_runs(const TOUCHCHAR_WORK& work, Direction d, DLIST<LINE_SEGMENT>& segments, DLIST<SEGMENT_LINE>& lines) {
  const int resolution = work.image->x_resolution();
  cluster_segments(d, work.cluster_distance / 2, segments, lines, resolution);
  cluster_segments(d, work.cluster_distance, segments, lines, resolution);
}

}  // namespace

void find_line_segments(TOUCHCHAR_WORK& work, POLY_STEP& root, const EdgeSearch& search, SegmentLines& lines) {
  const SearchView view(work, root);
  LineSegments segments;
  trace_runs(work, root, segments);
  // Has to come before join_runs, which takes the runs out of `segments`.
  estimate_band_slopes(work, root.box, segments);
  for (Direction d : {EAST, NORTH, WEST, SOUTH}) {
    if (run_is_cancelled()) break;
    join_runs(work, d, segments[d], lines[d]);
    // Shown before trimming, so crooked ends can still be seen in this window.
    view.add_runs(d, lines[d]);
    if (trims_crooked_ends) trim_crooked_ends(d, lines[d]);
    classify_lines(d, root, search.min_length, lines[d]);
    view.add_lines(d, lines[d]);
  }
  if (run_is_cancelled()) {
    for (DLIST<SEGMENT_LINE>& unpaired : lines) free_segment_line_list(unpaired);
  } else {
    for (Direction d : {EAST, NORTH, WEST, SOUTH}) set_line_offsets(work, d, lines[d]);
    pair_edges(work, root, search, lines);
  }
  // After a cancel, the directions that were not reached still hold their runs.
  for (DLIST<LINE_SEGMENT>& left : segments) free_line_segment_list(left);
}

}  // namespace tevk
