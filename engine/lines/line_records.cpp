#include "engine/lines/line_records.h"

#include "engine/model/cuts/outline_segment.h"

namespace tevk {

SEGMENT_LINE::~SEGMENT_LINE() {
  free_line_segment_list(segments);
  free_outline_segments(pieces);
}

void free_line_segment_list(DLIST<LINE_SEGMENT>& segments) {
  while (LINE_SEGMENT* segment = segments.pop_front()) delete segment;
}
void free_segment_line_list(DLIST<SEGMENT_LINE>& lines) {
  while (SEGMENT_LINE* line = lines.pop_front()) delete line;
}

void absorb_segment_line(Direction, SEGMENT_LINE&, SEGMENT_LINE&) {}
void add_segment_to_line(Direction, SEGMENT_LINE&, LINE_SEGMENT*) {}
void remove_end_segment(Direction, SEGMENT_LINE&, LINE_SEGMENT*) {}
void absorb_segment(SEGMENT_LINE&, LINE_SEGMENT&, const LINE_SEGMENT&) {}
void recompute_line_length(Direction, SEGMENT_LINE&) {}
int compare_lines_by_offset(const SEGMENT_LINE*, const SEGMENT_LINE*) { return 0; }
int compare_segments_by_outline(const LINE_SEGMENT*, const LINE_SEGMENT*) { return 0; }
int compare_segments_along(Direction, const LINE_SEGMENT*, const LINE_SEGMENT*) { return 0; }

}  // namespace tevk
