#include "engine/lines/cutting/rule_cutting.h"

#include <cmath>
#include <cstdlib>

#include "engine/lines/line_views.h"
#include "engine/model/cuts/outline_rebuild.h"
#include "engine/model/outlines/clump.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constinit FLOAT_THRESHOLD largest_slope{0.1F};  // of a rule: scans lie askew by up to 5 degrees

// How far inside the ends of a run its outline is cut, and how far outside those of a run without an extent.
constexpr float kCutInside = 0.4F;
constexpr float kCutOutside = 0.2F;

/// Cuts a run out of its outline. A line's own runs go with the direction, those of the opposite edge against it.
void cut_run(LINE_SEGMENT& run, Direction d, bool goes_with, SLIST<OUTLINE_SEGMENT>& pieces) {
  const int start = along(d, run.start);
  const int end = along(d, run.end);
  if (goes_with ? start > end : end > start) return;
  float inside = start == end ? -kCutOutside : kCutInside;
  if (!goes_with) inside = -inside;
  const OutlineBreak from{run.start_index, run.start, start + inside};
  const OutlineBreak to{run.end_index, run.end, end - inside};
  add_outline_segment_pair(*run.outline, from, to, pieces, pieces);
}

/// The mean distance of an edge's runs from the axis of a rule.
struct EdgeDistance {
  float sum = 0;
  float weight = 0;

  void add(F4COORD start, F4COORD end, F4COORD axis, float length) {
    const auto [from, to] = project_point_pair(start, end, axis);
    float extent = std::abs(to - from);
    if (extent == 0) extent = length;
    sum += extent * F4COORD::cross(start, axis);
    weight += extent;
  }
};

/// Not a number when an edge has no runs.
float measure_thickness(const SEGMENT_LINE& line, F4COORD origin, F4COORD axis, float length) {
  EdgeDistance edge, opposite_edge;
  for (const LINE_SEGMENT* run : line.segments) {
    EdgeDistance& distance = run->line == &line ? edge : opposite_edge;
    distance.add(run->start_f - origin, run->end_f - origin, axis, length);
  }
  return std::abs((edge.sum / edge.weight - opposite_edge.sum / opposite_edge.weight) / length);
}

}  // namespace

DLIST<POLY_BASE> cut_outlines_at_segments(POLY_STEP& outline, SEGMENT_LINE& line, Direction d) {
  SEGMENT_LINE& partner = *line.partner;
  for (LINE_SEGMENT* run : line.segments) {
    if (run_is_cancelled()) break;
    if (run->line == &line) {
      cut_run(*run, d, true, line.pieces);
    } else if (run->line == &partner) {
      cut_run(*run, d, false, partner.pieces);
    }
  }
  if (is_edge_shown(line)) show_segment_marks("chsegs: before repair_underline", line.pieces, partner.pieces);
  DLIST<POLY_BASE> rule;
  if (std::unique_ptr<POLY_STEP> joined = join_segment_lists(line.pieces, partner.pieces)) {
    joined->parent = outline.parent;
    rule.append_at_end(joined.release());
  }
  // The characters' pieces come into the same lists.
  free_outline_segments(line.pieces);
  free_outline_segments(partner.pieces);
  return rule;
}

std::unique_ptr<CLUMP> make_line_clump(const SEGMENT_LINE& line, const DLIST<POLY_BASE>& pieces) {
  if (pieces.empty()) return nullptr;
  F4COORD start = (line.start_f + line.partner->end_f) / 2;
  F4COORD end = (line.end_f + line.partner->start_f) / 2;
  const F4COORD axis = end - start;
  const float length = std::sqrt(F4COORD::dot(axis, axis));
  const float thickness = measure_thickness(line, start, axis, length);
  if (!(thickness <= kMaxLineThickness)) return nullptr;

  const Direction d = std::abs(axis.x) <= std::abs(axis.y) ? SOUTH : EAST;
  if (along(d, axis) < 0) std::swap(start, end);
  if (!(std::abs(across(d, axis) / along(d, axis)) <= largest_slope)) return nullptr;

  auto clump = std::make_unique<CLUMP>();
  clump->end_a = start;
  clump->end_b = end;
  clump->thickness = thickness;
  clump->length = length;
  clump->kind = d == EAST ? ClumpKind::row : ClumpKind::column;
  for (POLY_BASE* piece : pieces) {
    clump->box |= piece->box;
    clump->members.append_at_end(piece);
    piece->set_tag(static_cast<int>(clump->kind));
    piece->set_flag(NodeFlag::line_part, true);
  }
  return clump;
}

}  // namespace tevk
