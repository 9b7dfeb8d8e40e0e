#include <cmath>
#include <cstdlib>

#include "engine/lines/edges/edge_pairing.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kGapMargin = 2;  // pixels on either side that must be empty too

/// Ink of an outline and its holes in a box.
int ink_in_box(const POLY_STEP& root, const I2BOX& box) {
  int area = root.box_overlap_area(box);
  for (const POLY_BASE* child : root.children) {
    if (child->kind == POLYT_STEP && child->box.overlaps(box)) area += child->box_overlap_area(box);
  }
  return std::abs(area);
}

/// Takes what the runs of a line tell of it.
void refit_line(Direction d, SEGMENT_LINE& line) {
  const LINE_SEGMENT& first = *line.segments.front();
  const LINE_SEGMENT& last = *line.segments.back();
  line.start = first.start;
  line.start_f = first.start_f;
  line.end = last.end;
  line.end_f = last.end_f;
  line.length = 0;
  for (const LINE_SEGMENT* segment : line.segments) line.length += std::abs(segment->extent(d));
  line.fill = static_cast<float>(line.length) / std::abs(along(d, line.end - line.start));
  average_line_offset(d, line);
}

/// The runs of both edges of a stroke, from its left or upper end on.
class StrokeWalk {
 public:
  /// The edge's direction must lead to the right or down.
  StrokeWalk(Direction d, const SEGMENT_LINE& edge)
      : direction_(d),
        edge_(edge.segments),
        opposite_(edge.partner->segments),
        next_(edge_.front()),
        next_opposite_(opposite_.back()) {}

  struct Gap {
    I2COORD from;
    I2COORD to;
  };
  /// Takes runs as long as they follow each other without a gap. False when none is left behind them.
  bool next_gap(Gap& gap) {
    if (!next_ && !next_opposite_) return false;
    I2COORD end = !next_ || (next_opposite_ && place(next_opposite_->start) > place(next_->end)) ? next_opposite_->start
                                                                                                 : next_->end;
    auto cover = [&](I2COORD reached) {
      if (place(reached) > place(end)) end = reached;
    };
    for (;;) {
      if (next_ && place(next_->start) <= place(end)) {
        cover(next_->end);
        next_ = edge_.next_of(next_);
      } else if (next_opposite_ && place(next_opposite_->end) <= place(end)) {
        cover(next_opposite_->start);
        next_opposite_ = opposite_.previous_of(next_opposite_);
      } else {
        break;
      }
    }
    if (!next_ && !next_opposite_) return false;
    gap.from = end;
    gap.to = !next_ || (next_opposite_ && place(next_opposite_->end) < place(next_->start)) ? next_opposite_->end
                                                                                            : next_->start;
    return true;
  }

 private:
  int place(I2COORD p) const { return along(direction_, p); }

  Direction direction_;
  const DLIST<LINE_SEGMENT>& edge_;
  const DLIST<LINE_SEGMENT>& opposite_;
  const LINE_SEGMENT* next_;
  const LINE_SEGMENT* next_opposite_;
};

/// Whether there is less ink in a gap than a line of one pixel would have.
bool is_empty_gap(Direction d, const POLY_STEP& root, const SEGMENT_LINE& edge, const StrokeWalk::Gap& gap) {
  const int thickness = static_cast<int>(std::abs(edge.offset - edge.partner->offset) + 0.5F);
  const int from = along(d, gap.from) + thickness;
  const int to = along(d, gap.to) - thickness;
  if (from >= to) return false;
  const auto [low, high] = std::minmax({across(d, gap.from), across(d, gap.to)});
  const I2BOX box = is_horizontal(d) ? I2BOX(from, low - kGapMargin, to, high + kGapMargin)
                                     : I2BOX(low - kGapMargin, from, high + kGapMargin, to);
  return ink_in_box(root, box) < to - from;
}

struct StrokePart {
  DLIST<LINE_SEGMENT> edge;
  DLIST<LINE_SEGMENT> opposite;
};
/// Takes the runs that begin before a place out of both edges. When nothing is left of one, the pair is dropped as a
/// whole.
StrokePart take_part_before(Direction d, SEGMENT_LINE& edge, int place) {
  StrokePart part;
  DLIST<LINE_SEGMENT>& segments = edge.segments;
  while (!segments.empty() && along(d, segments.front()->start) < place) part.edge.append_at_end(segments.pop_front());
  DLIST<LINE_SEGMENT>& others = edge.partner->segments;
  while (!others.empty() && along(d, others.back()->end) < place) {
    LINE_SEGMENT* last = others.back();
    others.remove(last);
    part.opposite.insert_at_front(last);
  }
  if (segments.empty() || others.empty()) {
    segments.splice_front(part.edge);
    others.splice_back(part.opposite);
    edge.candidate = edge.partner->candidate = false;
    return part;
  }
  refit_line(d, edge);
  refit_line(opposite(d), *edge.partner);
  if (is_horizontal(d)) {
    edge.box.left = edge.start.x;
    edge.partner->box.left = edge.partner->end.x;
  } else {
    edge.box.top = edge.start.y;
    edge.partner->box.top = edge.partner->end.y;
  }
  return part;
}

SEGMENT_LINE* line_of_segments(Direction d, DLIST<LINE_SEGMENT>& segments) {
  auto* line = new SEGMENT_LINE;
  line->segments.splice_back(segments);
  for (LINE_SEGMENT* segment : line->segments) {
    segment->line = line;
    line->box |= I2BOX(segment->start, segment->end);
  }
  refit_line(d, *line);
  line->candidate = true;
  return line;
}

/// Puts a part of a stroke before the one that it was taken from.
void add_stroke(Direction d, StrokePart& part, SEGMENT_LINE& before, SegmentLines& lines) {
  SEGMENT_LINE* edge = line_of_segments(d, part.edge);
  SEGMENT_LINE* other = line_of_segments(opposite(d), part.opposite);
  edge->partner = other;
  other->partner = edge;
  edge->on_root = before.on_root;
  other->on_root = before.partner->on_root;
  DLIST_ITERATOR<SEGMENT_LINE>(lines[d], &before).insert(edge);
  lines[opposite(d)].insert_at_front(other);
}

void part_at_gaps(Direction d, int min_gap, bool keeps_parts, const POLY_STEP& root, SegmentLines& lines) {
  for (SEGMENT_LINE* edge : lines[d]) {
    if (!edge->candidate || !edge->partner) continue;
    StrokeWalk walk(d, *edge);
    for (StrokeWalk::Gap gap; edge->candidate && walk.next_gap(gap);) {
      if (along(d, gap.to - gap.from) <= min_gap || !is_empty_gap(d, root, *edge, gap)) continue;
      StrokePart part = take_part_before(d, *edge, along(d, gap.from));
      if (keeps_parts && edge->candidate && !part.edge.empty() && !part.opposite.empty()) {
        add_stroke(d, part, *edge, lines);
      }
      free_line_segment_list(part.edge);
      free_line_segment_list(part.opposite);
    }
  }
}

}  // namespace

void cut_horizontal_gaps(const TOUCHCHAR_WORK& work, const POLY_STEP& root, SegmentLines& lines) {
  part_at_gaps(EAST, work.image->x_resolution() / 10, false, root, lines);
}

void split_vertical_gaps(const TOUCHCHAR_WORK& work, const POLY_STEP& root, SegmentLines& lines) {
  part_at_gaps(SOUTH, work.image->y_resolution() / 10, true, root, lines);
}

}  // namespace tevk
