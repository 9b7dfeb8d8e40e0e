/*
 * Matches the two opposite edges of each stroke and turns out the lines that find no counterpart.
 * Pairing compares near and far edges from both sides and keeps mutual choices; where one edge of
 * a pair goes on much further, its surplus runs become a line of their own and pairing starts
 * again. The state passed between these steps is `candidate`, `was_candidate` and `partner` on the
 * lines themselves. Horizontal strokes are paired and cut at gaps before vertical ones, and
 * rejected lines leave the lists only at the very end.
 */
#include "engine/lines/edges/edge_pairing.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/decomp/outlines/contour_options.h"
#include "engine/lines/edges/segment_finder.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD most_overhang{2.0};  // length of an edge to what the other one covers of it
constinit INT_THRESHOLD drops_dashed_lines{0};

// A round splits at most one end of a stroke, so several may be needed; the bound makes sure that
// the loop ends.
constexpr int kMaxSplitRounds = 100;

float squared_length(const SEGMENT_LINE& line) {
  const F4COORD way = line.end_f - line.start_f;
  return F4COORD::dot(way, way);
}

/// Whether the other edge lies beside enough of this one.
bool is_covered(const SEGMENT_LINE& line, const SEGMENT_LINE& other) {
  // `length` is the squared length, and the projections are compared on that same scale, which
  // saves a square root.
  const F4COORD way = line.end_f - line.start_f;
  const float length = F4COORD::dot(way, way);
  const auto [from, to] = project_point_pair(other.start_f - line.start_f, other.end_f - line.start_f, way);
  if ((from <= 0 && to <= 0) || (from >= length && to >= length)) return false;
  // The clamp counts only what lies beside this line. With a line of 100 pixels and 40 of them
  // covered, 10000 <= 2 * 4000 fails; from 50 covered pixels on it holds.
  return length <= most_overhang * std::abs(std::clamp(to, 0.0F, length) - std::clamp(from, 0.0F, length));
}

bool lines_are_partners(const SEGMENT_LINE& a, const SEGMENT_LINE& b, double aspect) {
  const float thickness = std::abs(a.offset - b.offset);
  if (thickness > kMaxLineThickness) return false;
  if (!is_covered(a, b) || !is_covered(b, a)) return false;
  // The longer edge must be at least `aspect` times the thickness, compared in squares: with an
  // aspect of 5, edges 4 pixels apart need one of 20 pixels, as 16 * 25 = 400.
  return thickness * thickness * aspect * aspect <= std::max(squared_length(a), squared_length(b));
}

void refuse_all(DLIST<SEGMENT_LINE>& lines) {
  for (SEGMENT_LINE* line : lines) line->candidate = false;
}

/// Gives each line of the first list the nearest that fits it of the second, which lies further down or right, and the
/// other way round. Those that don't choose each other are no candidates any more.
void pair_partner_lines(DLIST<SEGMENT_LINE>& near_edges, DLIST<SEGMENT_LINE>& far_edges, double aspect) {
  for (DLIST<SEGMENT_LINE>* lines : {&near_edges, &far_edges}) {
    // Pairing clears `candidate`, so the state before it is kept for split_overhangs to restore.
    for (SEGMENT_LINE* line : *lines) line->was_candidate = line->candidate;
  }
  // Partners aren't reset on this path, so `candidate` has to be tested before `partner` is relied
  // on.
  if (near_edges.empty() || far_edges.empty()) {
    refuse_all(near_edges);
    refuse_all(far_edges);
    return;
  }

  // Both lists must be in ascending order of offset. The cursor then never has to go back, and the
  // first line that fits is the nearest.
  SEGMENT_LINE* cursor = far_edges.front();
  for (SEGMENT_LINE* line : near_edges) {
    line->partner = nullptr;
    if (!line->candidate) continue;
    while (cursor && cursor->offset < line->offset) cursor = far_edges.next_of(cursor);
    for (SEGMENT_LINE* other = cursor; other && !line->partner; other = far_edges.next_of(other)) {
      if (other->candidate && lines_are_partners(*line, *other, aspect)) line->partner = other;
    }
  }
  // The same search from the far side, backwards through both lists, so that here too the nearest
  // comes first.
  cursor = near_edges.back();
  for (SEGMENT_LINE* line = far_edges.back(); line; line = far_edges.previous_of(line)) {
    line->partner = nullptr;
    if (!line->candidate) continue;
    while (cursor && cursor->offset > line->offset) cursor = near_edges.previous_of(cursor);
    for (SEGMENT_LINE* other = cursor; other && !line->partner; other = near_edges.previous_of(other)) {
      if (other->candidate && lines_are_partners(*other, *line, aspect)) line->partner = other;
    }
  }

  for (SEGMENT_LINE* line : near_edges) {
    SEGMENT_LINE* partner = line->partner;
    // The choice must be mutual: when two near lines pick the same far one, only the one that it
    // picked in turn stays.
    if (!partner || partner->partner != line) {
      line->candidate = false;
    } else if (line->fill < kSoundFill && partner->fill < kSoundFill) {
      // One sound edge is enough to keep a pair. Fills of 0.9 and 0.4 pass, 0.6 and 0.5 don't.
      line->candidate = partner->candidate = false;
      line->partner = partner->partner = nullptr;
    }
  }
  // Has to follow the loop above, which may have taken partners away.
  for (SEGMENT_LINE* line : far_edges) {
    if (!line->partner || line->partner->partner != line) line->candidate = false;
  }
}

struct Span {
  int low;
  int high;
};
/// Between two points, in whole pixels along the axis.
Span axis_span(Direction d, F4COORD a, F4COORD b) {
  const int from = static_cast<int>(along_axis(d, a));
  const int to = static_cast<int>(along_axis(d, b));
  // Sorted, because the two edges of a stroke run in opposite directions.
  return {std::min(from, to), std::max(from, to)};
}

/// Moves the runs that lie in a stretch to another line. Answers whether there were any.
bool move_segments(Direction d, Span stretch, SEGMENT_LINE& from, SEGMENT_LINE& to) {
  // One pixel of slack makes up for the fractions that axis_span cuts off.
  auto lies_in = [&](F4COORD p) { return along_axis(d, p) >= stretch.low - 1 && along_axis(d, p) <= stretch.high + 1; };
  bool moved = false;
  // Both ends must lie inside; a run that crosses the border stays with its line.
  const auto is_inside = [&](const LINE_SEGMENT& segment) {
    return lies_in(segment.start_f) && lies_in(segment.end_f);
  };
  take_matching(from.segments, is_inside, [&](LINE_SEGMENT* segment) {
    to.segments.append_at_end(segment);
    segment->line = &to;
    moved = true;
  });
  return moved;
}

/// Takes the ends along the axis from the first and the last run.
void refit_ends(Direction d, SEGMENT_LINE& line) {
  if (line.segments.empty()) {
    // Clearing `was_candidate` too keeps a line without runs from being revived by
    // split_overhangs.
    line.candidate = line.was_candidate = false;
    return;
  }
  const LINE_SEGMENT& first = *line.segments.front();
  const LINE_SEGMENT& last = *line.segments.back();
  // Only coordinates along the axis change; the position across it and the offset stay as they
  // were.
  if (is_horizontal(d)) {
    line.start.x = first.start.x;
    line.start_f.x = first.start_f.x;
    line.end.x = last.end.x;
    line.end_f.x = last.end_f.x;
  } else {
    line.start.y = first.start.y;
    line.start_f.y = first.start_f.y;
    line.end.y = last.end.y;
    line.end_f.y = last.end_f.y;
  }
}

/// Where one edge of a stroke reaches further than the other; nothing when that is no more than `limit`.
std::optional<Span> find_overhang(Direction d, const SEGMENT_LINE& line, int limit) {
  const Span own = axis_span(d, line.start_f, line.end_f);
  const Span other = axis_span(d, line.partner->start_f, line.partner->end_f);
  if (other.low >= own.high || own.low >= other.high) return {};
  // The low end goes first, and the high end waits for a later round. With edges at 0 to 100 and
  // 30 to 100 and a limit of 20, the result is 0 to 30.
  if (std::abs(own.low - other.low) > limit) return Span{std::min(own.low, other.low), std::max(own.low, other.low)};
  if (std::abs(own.high - other.high) > limit) {
    return Span{std::min(own.high, other.high), std::max(own.high, other.high)};
  }
  return {};
}

/// Makes the part that only one of the two edges has a line of its own.
bool split_overhang(Direction d, SEGMENT_LINE& line, Span overhang, DLIST<SEGMENT_LINE>& lines,
                    DLIST<SEGMENT_LINE>& partner_lines) {
  SEGMENT_LINE* partner = line.partner;
  auto part = std::make_unique<SEGMENT_LINE>();
  const bool from_line = move_segments(d, overhang, line, *part);
  const bool from_partner = move_segments(d, overhang, *partner, *part);
  // Nothing was moved, so no run points to the part that is freed here.
  if (!from_line && !from_partner) return false;
  refit_ends(d, line);
  refit_ends(d, *partner);

  // If both edges gave runs, the partner counts as the source.
  SEGMENT_LINE& source = from_partner ? *partner : line;
  const LINE_SEGMENT& first = *part->segments.front();
  const LINE_SEGMENT& last = *part->segments.back();
  part->start = first.start;
  part->start_f = first.start_f;
  part->end = last.end;
  part->end_f = last.end_f;
  part->box = I2BOX(part->start, part->end);
  part->length = source.length;
  part->offset = source.offset;
  // Counts as sound, so the next pairing can't drop the part for its fill.
  part->fill = 1;
  part->on_root = source.on_root;
  part->candidate = part->was_candidate = true;
  // The list takes over the part. Having the offset of its source, it keeps the list in order
  // beside it.
  DLIST_ITERATOR<SEGMENT_LINE>(from_partner ? partner_lines : lines, &source).insert(part.release());
  return true;
}

/// Splits strokes whose edges don't end together.
bool split_overhangs(Direction d, DLIST<SEGMENT_LINE>& near_edges, DLIST<SEGMENT_LINE>& far_edges, int limit) {
  bool split = false;
  for (SEGMENT_LINE* line : near_edges) {
    if (!line->candidate || !line->partner) continue;
    if (const auto overhang = find_overhang(d, *line, limit)) {
      split |= split_overhang(d, *line, *overhang, near_edges, far_edges);
    }
  }
  if (!split) return false;
  for (DLIST<SEGMENT_LINE>* lines : {&near_edges, &far_edges}) {
    // Lines refused in the last pairing get another chance, as a new part may fit them. The caller
    // must pair again afterwards, since all earlier verdicts are undone.
    for (SEGMENT_LINE* line : *lines) line->candidate = line->was_candidate;
  }
  return true;
}

/// `d`: the direction of the upper or left edges.
void pair_strokes(Direction d, const EdgeSearch& search, SegmentLines& lines) {
  const double aspect = search.min_aspect > 0 ? search.min_aspect : CONTOUR_OPTIONS().tolerance;
  DLIST<SEGMENT_LINE>& near_edges = lines[d];
  DLIST<SEGMENT_LINE>& far_edges = lines[opposite(d)];
  pair_partner_lines(near_edges, far_edges, aspect);
  // Each successful split is followed by a new pairing, so the loop always ends with settled
  // pairs.
  for (int round = 0; round < kMaxSplitRounds && split_overhangs(d, near_edges, far_edges, 4 * search.min_length);
       ++round) {
    pair_partner_lines(near_edges, far_edges, aspect);
  }
}

void move_rejected_lines(Direction d, SegmentLines& lines, SegmentLines* rejected) {
  const auto is_rejected = [](const SEGMENT_LINE& line) { return !line.candidate; };
  take_matching(lines[d], is_rejected, [&](SEGMENT_LINE* line) {
    // A rejected line mustn't keep a pointer to a partner that may be deleted or moved elsewhere.
    line->partner = nullptr;
    if (rejected) {
      // Ownership passes to the rejected lists; without them the line is deleted.
      forget_outlines(*line);
      (*rejected)[d].append_at_end(line);
    } else {
      delete line;
    }
  });
}

}  // namespace

void pair_edges(const TOUCHCHAR_WORK& work, POLY_STEP& root, const EdgeSearch& search, SegmentLines& lines) {
  const bool is_hole = root.test_flag(NodeFlag::hole);
  // Upper edges of strokes run west on an outer outline and east on a hole, left edges south and
  // north.
  pair_strokes(is_hole ? EAST : WEST, search, lines);
  cut_horizontal_gaps(work, root, lines);
  pair_strokes(is_hole ? NORTH : SOUTH, search, lines);
  split_vertical_gaps(work, root, lines);
  if (drops_dashed_lines) drop_dashed_pairs(lines[EAST]);
  drop_fragmented_pairs(root, lines[EAST]);
  // Comes last because the steps before only clear `candidate`, while lines and their partners
  // still refer to each other.
  for (Direction d : {EAST, NORTH, WEST, SOUTH}) move_rejected_lines(d, lines, search.rejected);
}

}  // namespace tevk
