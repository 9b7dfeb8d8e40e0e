/*
 * Judges by boxes, outlines and the line's baseline whether a piece belongs to a group, and joins
 * the two. The tests change nothing and don't call one another, so a caller combines those it
 * needs. The joining step changes the line's members, widths and infos together, as they have to
 * describe the same groups afterwards.
 */
#include "engine/blocking/baselines/broken_pieces.h"

#include <algorithm>

#include "engine/blocking/line_ops.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/slots/slot_run.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// Whether one stands apart above the other, as text of another line does.
bool stands_clear_above(const I2BOX& upper, const I2BOX& lower, int max_gap, int max_overlap) {
  // Rows grow downwards. With the upper box at 10 to 20 and the lower at 30 to 50, the gap is 10
  // and the whole extent 40; both must exceed their limits.
  return lower.top - upper.bottom > max_gap && lower.bottom - upper.top > max_overlap;
}

/// Whether an outline of the group lies over at least half of the other's width.
bool covers_half(const CHAR_GROUP& group, const CHAR_GROUP& other) {
  // One outline has to do it alone: two that cover a third each don't add up.
  for (const POLY_STEP* outline : group.outlines) {
    if (2 * outline->box.h_overlap(other.box) >= other.box.width()) return true;
  }
  return false;
}

/// Whether another member stands over at least half of the piece, or the piece over half of it.
bool is_covered(const CHAR_GROUP& piece, const CHAR_GROUP& group, const BK_LINE& line) {
  for (const CHAR_GROUP* other : line.members) {
    if (other == &group || other == &piece) continue;
    const int common = other->box.h_overlap(piece.box);
    // Measured by the narrower of the two: a piece 20 wide and a member 6 wide need only 3 in
    // common. Boxes that merely meet don't count.
    if (common > 0 && 2 * common >= std::min(piece.box.width(), other->box.width())) return true;
  }
  return false;
}

bool is_wide(const COMPONENT_INFO* info, const CHAR_GROUP* group) {
  return info && info->group == group && info->is_column_piece;
}

/// Leaves the joined group one info, or those of its column pieces.
void join_infos(BK_LINE& line, CHAR_GROUP& group, const CHAR_GROUP* gone) {
  COMPONENT_INFO* kept = line.infos.front();
  while (kept && kept->group != &group) kept = line.infos.next_of(kept);

  DLIST_ITERATOR<COMPONENT_INFO> at(line.infos);
  for (COMPONENT_INFO* info = at.begin(); info; info = *at) {
    if (info->group != gone) {
      at.next();
    } else if (kept) {
      delete at.remove();
    } else {
      // The iterator stays where it is. The info now names the joined group, so the next round
      // steps past it.
      kept = info;
      kept->group = &group;
    }
  }
  if (!kept || kept->is_column_piece) return;
  // The group's box has grown, so its info is filled anew and then put in its place in the line
  // again.
  component_info_fill(*kept, group);
  line_reposition_info(line, *kept);
}

void read(CHAR_GROUP& group, CLASSIFIER_SLOT* slot, BK_LINE& line) {
  // The result is added even without a slot, and then stays unread.
  CHAR_RESULT* result = group_add_result(&group, nullptr);
  if (!slot) return;
  classify_with_slot(*slot, {.result = result, .groups = &line.members, .choices = &result->choices});
}

}  // namespace

bool groups_may_join(const CHAR_GROUP& a, const CHAR_GROUP& b, int max_gap, int max_overlap) {
  if (stands_clear_above(a.box, b.box, max_gap, max_overlap)) return false;
  if (stands_clear_above(b.box, a.box, max_gap, max_overlap)) return false;
  if (a.flags.has(GroupFlag::stacked) && !covers_half(a, b)) return false;
  return !b.flags.has(GroupFlag::stacked) || covers_half(b, a);
}

bool piece_overlaps(const CHAR_GROUP& group, const CHAR_GROUP& piece) {
  const int height = piece.box.height();
  if (2 * group.box.v_overlap(piece.box) < height) return false;
  // The piece must also be near the group's top or bottom, by less than its own height. In a group
  // from 0 to 40, a piece at 5 to 15 passes and one at 15 to 25 doesn't.
  return piece.box.top - height < group.box.top || piece.box.bottom + height > group.box.bottom;
}

bool piece_may_join_line(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int tolerance) {
  const I2BOX& box = piece.box;
  const int base = piece.rows.base != kUnsetRow ? piece.rows.base : trunc_plus_half(baseline_at(line, box.left));
  const int middle = (box.top + box.bottom) / 2;
  // For a base of 100, a tolerance of 20 and a height of 6: a middle below 106 joins, one above 80
  // joins if the piece is at least as wide as high, and one from 91 to 106 is refused. Between 80
  // and 90 the tests for overlap and cover decide.
  if (middle > base + box.height()) return true;
  if (middle < base - tolerance) return box.width() >= box.height();
  if (middle > base - tolerance / 2) return false;
  if (box.height() > box.width() && group.box.h_overlap(box) < 1) return false;
  return !is_covered(piece, group, line);
}

bool piece_touches(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int tolerance) {
  const I2BOX& box = piece.box;
  const I2COORD centre = box.centre();
  const bool is_above = baseline_at(line, box.left) - tolerance > centre.y;
  const bool is_speck = box.height() <= 3 && box.width() < 4;
  const int limit = is_above ? box.width() - box.height() + 2 : box.width();
  const int factor = is_above && !is_speck ? 1 : 2;
  // The group's width caps the reach. A piece 12 wide and 4 high reaches 10 when it is above the
  // baseline zone, and 24 otherwise.
  const int reach = std::min(group.box.width(), std::max(limit, 2) * factor);
  for (const POLY_STEP* outline : group.outlines) {
    I2BOX around = outline->box;
    around.outset(reach, reach);
    // The widened box is a quick test that spares most vertex searches; the distance is compared
    // as a square.
    if (around.contains(centre) && outline->nearest_vertex(centre) <= reach * reach) return true;
  }
  return false;
}

CHAR_GROUP* line_absorb_piece(BK_LINE& line, const PieceJoin& join) {
  const bool piece_is_wide = is_wide(line_find_info(line, *join.piece), join.piece);
  // Two wide members are never joined, since either may stand for several characters.
  if (piece_is_wide && (join.group_stays || is_wide(line_find_info(line, *join.group), join.group))) return nullptr;
  CHAR_GROUP* kept = piece_is_wide ? join.piece : join.group;
  CHAR_GROUP* gone = piece_is_wide ? join.group : join.piece;

  const int width = kept->box.width();
  line_remove_component(line, gone);
  group_absorb(kept, gone);
  line.width_sum += kept->box.width() - width;
  line_measure_width(line);
  if (kept->starting_results.empty()) read(*kept, join.slot, line);
  // The infos still point to the group that is gone; here its address is only compared, and
  // nothing is read from it.
  join_infos(line, *kept, gone);
  return kept;
}

}  // namespace tevk
