#include "engine/lines/cutting/pair_tidying.h"

namespace tevk {
namespace {

constexpr int kSureCover = 2;  // steps that a run may reach beyond another and still count as covered

// Steps from the outline's start and end within which a run goes on round it.
constexpr int kStartMargin = 4;
constexpr int kEndMargin = 3;

int steps_of(const LINE_SEGMENT& segment) { return segment.end_index - segment.start_index; }

/// Leaves each step of an outline to one run.
void part_overlaps(DLIST<LINE_SEGMENT>& segments) {
  LINE_SEGMENT* segment = segments.front();
  while (LINE_SEGMENT* next = segment ? segments.next_of(segment) : nullptr) {
    const bool same_line = next->line == segment->line;
    const bool overlap = next->outline == segment->outline && (next->start_index < segment->end_index ||
                                                               (next->start_index == segment->end_index && same_line));
    if (!overlap) {
      segment = next;
      continue;
    }
    if (same_line || next->end_index <= segment->end_index + kSureCover) {
      if (same_line) absorb_segment(*segment->line, *segment, *next);
      segments.remove(next);
      delete next;
    } else if (steps_of(*segment) < steps_of(*next)) {
      segment->end_index = next->start_index;
      segment->end = next->start;
    } else {
      next->start_index = segment->end_index;
      next->start = segment->end;
    }
  }
}

/// Joins runs that the start of their outline parts.
void join_round_start(DLIST<LINE_SEGMENT>& segments) {
  for (LINE_SEGMENT* first = segments.front(); first;) {
    LINE_SEGMENT* last = first;
    LINE_SEGMENT* next = segments.next_of(first);
    for (; next && next->outline == first->outline; next = segments.next_of(next)) last = next;
    if (last != first && last->line == first->line && first->start_index < kStartMargin &&
        last->end_index >= last->outline->step_count - kEndMargin) {
      last->end = first->end;
      last->end_index = first->end_index;
      last->end_f = first->end_f;
      segments.remove(first);
      delete first;
    }
    first = next;
  }
}

}  // namespace

void merge_segment_lines(SEGMENT_LINE& line) {
  if (line.segments.empty()) return;
  DLIST<LINE_SEGMENT>& segments = line.segments;
  segments.splice_back(line.partner->segments);
  segments.sort(compare_segments_by_outline);
  part_overlaps(segments);
  join_round_start(segments);
}

}  // namespace tevk
