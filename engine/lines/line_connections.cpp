/*
 * Joins pieces of rule lines that continue one another, and tells whether a point between two
 * others lies on a known line. A piece is tried against lines of the same direction, by how far
 * its end lies aside and how wide the gap is; a wide gap passes only when small outlines under the
 * same parent bridge it. Joining moves box, length and members into the surviving line. The
 * emptied one is left to the caller when a single line is connected, but deleted here when a whole
 * list is joined.
 */
#include "engine/lines/line_connections.h"

#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/lines/line_records.h"
#include "engine/model/outlines/clump.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

// Pixels between the ends of two lines that go on into each other.
constexpr double kMaxAside = 1.1;
constexpr double kMaxBareGap = 4.0;  // also between the outlines that fill a longer one
constexpr int kFillerMargin = 1;
constexpr double kFillerSlack = 1.5;  // that a filler may be thicker than the lines

/// The direction that rules of a kind run in; none for other lines.
std::optional<Direction> direction_of(ClumpKind kind) {
  switch (kind) {
    case ClumpKind::row:
    case ClumpKind::cell_row:
    case ClumpKind::grid_row:
      return EAST;
    case ClumpKind::column:
    case ClumpKind::cell_column:
    case ClumpKind::grid_column:
      return SOUTH;
    default:
      return std::nullopt;
  }
}

/// What lies between two lines, across their direction and along it.
struct Gap {
  Direction direction;  // EAST or SOUTH
  int from;
  int to;
  int low;
  int high;
  double thickness;  // of the lines

  int place(I2COORD p) const { return along(direction, p); }
  bool is_filled_by(const I2BOX& box) const {
    // An outline may be at most 1.5 pixels thicker than the lines: between lines of thickness 3,
    // one that is 4 across passes and one that is 5 across doesn't.
    const int size = across(direction, box.bottom_right() - box.top_left());
    return size <= thickness + kFillerSlack && across(direction, box.top_left()) >= low - kFillerMargin &&
           across(direction, box.bottom_right()) <= high + kFillerMargin && place(box.top_left()) >= from &&
           place(box.bottom_right()) <= to;
  }
};

Gap gap_between(Direction d, const CLUMP& a, const CLUMP& b) {
  const bool a_is_first = along(d, b.end_a) > along(d, a.end_a);
  const CLUMP& first = a_is_first ? a : b;
  const CLUMP& second = a_is_first ? b : a;
  Gap gap{};
  gap.direction = d;
  // Lines that overlap give a `from` beyond `to`, such as 120 and 110, and then no outline fits
  // between them.
  gap.from = static_cast<int>(std::max(along(d, first.end_a), along(d, first.end_b)));
  gap.to = static_cast<int>(std::min(along(d, second.end_a), along(d, second.end_b)));
  const I2BOX both = I2BOX(a.box) |= b.box;
  gap.low = across(d, both.top_left());
  gap.high = across(d, both.bottom_right());
  gap.thickness = std::abs((static_cast<double>(a.thickness) + b.thickness) / 2);
  return gap;
}

/// Small outlines in the gap, in its direction.
std::vector<POLY_BASE*> find_fillers(const Gap& gap, const POLY_BASE& parent) {
  std::vector<POLY_BASE*> fillers;
  for (POLY_BASE* child : parent.children) {
    if (child->kind != POLYT_STEP || !gap.is_filled_by(child->box)) continue;
    // Keeps the fillers sorted by where they begin, since `leave_no_hole` walks them just once
    // from one end of the gap to the other.
    const auto place = std::ranges::find_if(fillers, [&](const POLY_BASE* other) {
      return gap.place(other->box.top_left()) >= gap.place(child->box.top_left());
    });
    fillers.insert(place, child);
  }
  return fillers;
}

// With a gap from 100 to 112 and fillers at 103 to 106 and 109 to 111, the bare stretches are 3, 3
// and 1 pixels and pass. A first filler that began at 105 would leave 5, which is over the limit
// of 4.
bool leave_no_hole(const std::vector<POLY_BASE*>& fillers, const Gap& gap) {
  int reached = gap.from;
  for (const POLY_BASE* filler : fillers) {
    if (gap.place(filler->box.top_left()) - reached > kMaxBareGap) return false;
    reached = gap.place(filler->box.bottom_right());
  }
  return gap.to - reached <= kMaxBareGap;
}

// Children marked as `line_part` stay, because `bridge_line_gap` sets that mark on outlines that a
// line lists among its members.
void drop_holes(POLY_BASE& outline) {
  take_matching(
      outline.children, [](const POLY_BASE& child) { return !child.test_flag(NodeFlag::line_part); }, delete_poly);
}

/// Whether small outlines fill the gap between two lines; they then belong to the known one.
bool bridge_line_gap(Direction d, const CLUMP& line, CLUMP& known) {
  if (line.members.empty() || known.members.empty()) return false;
  const POLY_BASE* parent = line.members.front()->parent;
  // Fillers are sought among the siblings of the lines' own outlines, so both lines need members
  // under one parent.
  if (!parent || parent != known.members.front()->parent) return false;
  const Gap gap = gap_between(d, line, known);
  const std::vector<POLY_BASE*> fillers = find_fillers(gap, *parent);
  if (fillers.empty() || !leave_no_hole(fillers, gap)) return false;
  // Nothing is changed before the whole gap has passed.
  for (POLY_BASE* filler : fillers) {
    drop_holes(*filler);
    filler->set_flag(NodeFlag::line_part, true);
    known.members.append_at_end(filler);
  }
  return true;
}

void absorb_line(CLUMP& line, CLUMP& into) {
  into.box |= line.box;
  // The mean is taken pair by pair, so later pieces weigh more: thicknesses 4, 8 and then 10 give
  // 8, not the mean of the three.
  into.thickness = (into.thickness + line.thickness) / 2;
  into.length += line.length + 2;
  into.members.splice_back(line.members);
}

/// Joins a line to the known one when it goes on at one of its ends.
bool connect(CLUMP& line, CLUMP& known) {
  const Direction d = direction_of(known.kind).value_or(SOUTH);
  // For a known line from 100 to 200 and a new one from 203 to 300, `behind` is 3 and `before` is
  // 200, so the new line goes on behind and `end_b` moves to 300.
  const float behind = std::abs(along(d, known.end_b) - along(d, line.end_a));
  const float before = std::abs(along(d, known.end_a) - along(d, line.end_b));
  const bool goes_before = before <= behind;
  const float aside =
      goes_before ? across(d, known.end_a) - across(d, line.end_b) : across(d, known.end_b) - across(d, line.end_a);
  if (!(std::abs(aside) < kMaxAside)) return false;
  // Bridging is the last test because it deletes holes and adds members to the known line, which
  // must not happen for a line that is then refused.
  if (std::min(before, behind) >= kMaxBareGap && !bridge_line_gap(d, line, known)) return false;

  (goes_before ? known.end_a : known.end_b) = goes_before ? line.end_a : line.end_b;
  absorb_line(line, known);
  return true;
}

/// Joins a line to another one when an end of each lies at the same place.
bool join_at_end(CLUMP& line, CLUMP& next) {
  const Direction d = direction_of(line.kind).value_or(SOUTH);
  auto meet = [d](F4COORD a, F4COORD b) {
    return std::abs(along(d, a - b)) <= kMaxBareGap && std::abs(across(d, a - b)) <= 1;
  };
  // Both orders are tried, so a pair has to be offered only once.
  const bool goes_on = meet(next.end_a, line.end_b);
  if (!goes_on && !meet(line.end_a, next.end_b)) return false;
  (goes_on ? line.end_b : line.end_a) = goes_on ? next.end_b : next.end_a;
  absorb_line(next, line);
  return true;
}

}  // namespace

bool connect_line_clumps(CLUMP& line, DLIST<CLUMP>& lines) {
  for (CLUMP* known : lines) {
    // Kinds without a direction compare equal to one another here, and `connect` then measures
    // them as if they ran south.
    if (direction_of(known->kind) == direction_of(line.kind) && connect(line, *known)) return true;
  }
  return false;
}

void join_collinear_clumps(DLIST<CLUMP>& lines) {
  auto join_one = [&lines] {
    for (CLUMP* line : lines) {
      for (CLUMP* next = lines.next_of(line); next; next = lines.next_of(next)) {
        if (direction_of(line->kind) != direction_of(next->kind) || !join_at_end(*line, *next)) continue;
        lines.remove(next);
        delete next;
        // The search starts over after a join, because `next` is gone and the longer line may now
        // meet one that was passed before. Every join shortens the list, so the repetition ends.
        return true;
      }
    }
    return false;
  };
  while (join_one()) {
  }
}

bool lies_on_line(F4COORD start, F4COORD end, const DLIST<CLUMP>& lines) {
  const F4COORD way = end - start;
  // A way at exactly 45 degrees counts as a column. Rules of cells and grids have other kinds and
  // are passed over below.
  const ClumpKind kind = std::abs(way.x) > std::abs(way.y) ? ClumpKind::row : ClumpKind::column;
  const F4COORD middle = (start + end) / 2;
  for (const CLUMP* line : lines) {
    if (line->kind != kind) continue;
    const F4COORD axis = line->end_b - line->end_a;
    const float length = std::hypot(axis.x, axis.y);
    // The cross product over the axis length is the distance from the axis. For an axis of (10, 0)
    // and a point 3 pixels beside it, that is 30 / 10 = 3, which a line of thickness 2 still
    // accepts. A line without length is skipped, as it would divide by zero.
    if (length > 0 && std::abs(F4COORD::cross(middle - line->end_a, axis)) / length <= line->thickness + 1) return true;
  }
  return false;
}

}  // namespace tevk
