// What is left of outlines that rules were cut from.
#include <cmath>
#include <cstdlib>

#include "engine/lines/cutting/rule_cutting.h"
#include "engine/lines/edges/outline_vertex.h"
#include "engine/lines/line_views.h"
#include "engine/model/cuts/outline_rebuild.h"
#include "engine/params/lines.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/image/image.h"

namespace tevk {
namespace {

int thickness_at(const LINE_SEGMENT& run) {
  return static_cast<int>(std::ceil(std::abs(run.line->offset - run.line->partner->offset)));
}

/// Follows the face of a rule's end: steps across the rule, and back along it.
class EndFace {
 public:
  /// `ahead`: the outline goes on from the run's end to the face, else it comes from there to the run's start.
  EndFace(Direction d, const LINE_SEGMENT& run, bool ahead, bool is_hole)
      : back_(run.extent(d) < 0 ? d : opposite(d)),
        over_(turned(opposite(back_), ahead != is_hole ? 1 : -1)),
        thickness_(thickness_at(run)) {}

  /// Whether the next step still belongs to the face.
  bool takes(Direction code) {
    if (code == back_) return ++steps_back_;
    return code == over_ && steps_over_++ <= steps_back_ + thickness_;
  }

 private:
  Direction back_;
  Direction over_;
  int thickness_;
  int steps_back_ = 0;
  int steps_over_ = 0;
};

/// Adds the part of an outline between two runs, without the ends of the rule.
class PieceCutter {
 public:
  PieceCutter(Direction d, const SEGMENT_LINE& first_line, bool is_hole)
      : direction_(d), is_hole_(is_hole), origin_(first_line.start_f), way_(first_line.end_f - first_line.start_f) {}

  void cut(const LINE_SEGMENT& from, const LINE_SEGMENT& to) const {
    const int steps = from.outline->step_count;
    const int end = to.start_index < from.end_index ? to.start_index + steps : to.start_index;
    OutlineVertex first(*from.outline, from.end_index, from.end);
    for (EndFace face(direction_, from, true, is_hole_); first.index() < end && face.takes(first.leaving_code());) {
      first.forward();
    }
    OutlineVertex last(*to.outline, end, to.start);
    for (EndFace face(direction_, to, false, is_hole_);
         last.index() > first.index() && face.takes(last.arriving_code());) {
      last.backward();
    }
    add_outline_segment_pair(*from.outline, break_at(first), break_at(last), from.line->pieces, to.line->pieces);
  }

 private:
  OutlineBreak break_at(const OutlineVertex& vertex) const {
    return {vertex.start_index(), vertex.point(), F4COORD::dot(F4COORD(vertex.point()) - origin_, way_)};
  }

  Direction direction_;
  bool is_hole_;
  F4COORD origin_;
  F4COORD way_;
};

void log_count(const char* what, std::size_t count) { debug_log_line("%s: %zu\n", what, count); }

/// The runs of all lines and their opposite edges, by outline; each keeps its line.
DLIST<LINE_SEGMENT> gather_runs(DLIST<SEGMENT_LINE>& lines) {
  DLIST<LINE_SEGMENT> runs;
  for (SEGMENT_LINE* line : lines) {
    runs.splice_back(line->segments);
    if (line->partner) runs.splice_back(line->partner->segments);
  }
  runs.sort(compare_segments_by_outline);
  return runs;
}

/// Calls `visit` with the first and the last run of each outline.
template <class Visit>
void for_each_outline(const DLIST<LINE_SEGMENT>& runs, Visit visit) {
  for (LINE_SEGMENT* first = runs.front(); first;) {
    LINE_SEGMENT* last = first;
    LINE_SEGMENT* next = runs.next_of(first);
    for (; next && next->outline == first->outline; next = runs.next_of(next)) last = next;
    visit(*first, *last);
    first = next;
  }
}

}  // namespace

CutOutlines chsegs(const TOUCHCHAR_WORK& work, DLIST<SEGMENT_LINE>& lines, Direction d, POLY_STEP& outline) {
  CutOutlines cut;
  if (lines.empty()) return cut;
  log_count("Number of lines", lines.size());
  DLIST<LINE_SEGMENT> runs = gather_runs(lines);
  log_count("Number of segments", runs.size());
  const bool is_shown = is_edge_shown(*lines.back());
  if (is_shown) show_segment_list("before extract_non_ul_outlines", runs);
  log_count("Number of children outlines", outline.children.size());

  const PieceCutter cutter(d, *lines.front(), outline.area < 0);
  bool outline_is_cut = false;
  for_each_outline(runs, [&](LINE_SEGMENT& first, LINE_SEGMENT& last) {
    if (first.outline == &outline) {
      outline_is_cut = true;
    } else {
      outline.children.remove(first.outline);
      cut.dead.append_at_end(first.outline);
    }
    for (const LINE_SEGMENT* run = &first; run != &last && !run_is_cancelled(); run = runs.next_of(run)) {
      cutter.cut(*run, *runs.next_of(run));
    }
    if (!run_is_cancelled()) cutter.cut(last, first);
  });
  log_count("Number of children outlines left", outline.children.size());
  log_count("Number of remaining segments", runs.size());
  log_count("Number of dead", cut.dead.size());

  if (is_shown) show_segment_outlines("chsegs: after extract_non_ul_outlines", lines);
  const RebuiltOutlines how{POLY_STEP::direction_vector(d), work.image->size(), outline.parent};
  for (SEGMENT_LINE* line : lines) {
    rebuild_outlines_from_segments(line->pieces, line->partner->pieces, how, cut.characters);
  }
  std::size_t forgetful = 0;
  while (LINE_SEGMENT* run = runs.pop_front()) {
    if (zero_out_ptrs_to_outlines_to_be_deleted && run->outline != &outline) {
      run->outline = nullptr;
      ++forgetful;
    }
    run->line->segments.append_at_end(run);
  }
  log_count("Number of segments whose outline is about to die", forgetful);
  if (!outline_is_cut) {
    POLY_BASE* copy = outline.duplicate();
    copy->parent = outline.parent;
    cut.characters.append_at_end(copy);
  }
  return cut;
}

}  // namespace tevk
