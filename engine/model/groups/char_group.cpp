/*
 * Creates, copies, measures and retires groups, which are drawn from the page records. A group
 * merely refers to its outlines, but it owns the results that start at it and shares its link with
 * a twin. Collecting or moving outlines into a group measures the box anew and forgets the slant,
 * reference rows and stroke widths that followed from the old ones. New line rows outdate the
 * slant and stroke widths alone.
 */
#include "engine/model/groups/char_group.h"

#include <cassert>

#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/text_line.h"
#include "host/base/numbers.h"

namespace tevk {

void clump_unlink(CLUMP_LINK& link) {
  if (link.clump) link.clump->link = nullptr;
  if (link.twin) link.twin->link = nullptr;
}

CHAR_GROUP* group_init() { return page_records().groups.make(); }

CHAR_GROUP* group_init_from_outline(POLY_STEP* outline) {
  CHAR_GROUP* group = group_init();
  group->outlines.append_at_end(outline);
  group->box = outline->box;
  // The low four bits of the tag are the class: 0x2A gives 10.
  group->shape_class = outline->get_tag() & 15;
  group->flags.set(GroupFlag::hole, outline->test_flag(NodeFlag::hole));
  return group;
}

CHAR_GROUP* group_init_copy(const CHAR_GROUP& other) {
  CHAR_GROUP* group = group_init();
  group_copy_attributes(*group, other);
  return group;
}

void group_forget_measures(CHAR_GROUP& group) {
  group.slant = CHAR_GROUP::kSlantUnknown;
  group.upper_reference_row = group.lower_reference_row = kUnsetRow;
  group.stroke_widths.clear();
}

// The target keeps its own outlines, box, cut_value, stroke_widths, results and link, so a new
// copy has no valid box until it is given outlines and measured.
void group_copy_attributes(CHAR_GROUP& to, const CHAR_GROUP& from) {
  to.replacement = from.replacement;
  to.lost_outlines = from.lost_outlines;
  to.rows = from.rows;
  to.flags = from.flags;
  to.underline_width = from.underline_width;
  to.underline_offset = from.underline_offset;
  to.band_top = from.band_top;
  to.band_bottom = from.band_bottom;
  to.band_mark = from.band_mark;
  to.align_score = from.align_score;
  to.nbr_score = from.nbr_score;
  to.shape_class = from.shape_class;
  to.decomp_class = from.decomp_class;
  to.space_kind = from.space_kind;
  to.previous_space_kind = from.previous_space_kind;
  to.split_marks = from.split_marks;
  to.slant = from.slant;
  to.upper_reference_row = from.upper_reference_row;
  to.lower_reference_row = from.lower_reference_row;
}

void group_free(CHAR_GROUP* group) {
  if (CLUMP_LINK* link = group->link) {
    clump_unlink(*link);
    delete link;
  }
  // Results that end here are owned by the groups they start at, so they are only unlisted. Those
  // that start here are freed, which also takes them out of their end groups' lists.
  group->ending_results.shallow_clear();
  result_list_clear(group->starting_results);
  group->outlines.shallow_clear();
  page_records().groups.retire(group);
}

void group_list_clear(DLIST<CHAR_GROUP>& groups) {
  // The temporary list takes all groups, so the loop below finds none and nothing is freed one by
  // one.
  if (page_records().all_go) DLIST<CHAR_GROUP>().splice_back(groups);  // leaves them alone
  while (CHAR_GROUP* group = groups.pop_front()) group_free(group);
}

void group_clear_mark_bits(CHAR_GROUP& group) {
  using enum GroupFlag;
  group.flags.clear(Flags(like_above) | like_far_above | like_below | like_far_below | descends);
  group.flags.clear(Flags(stacked) | held | line_end | line_end_in_row | pitch_cell);
}

void group_set_space_kind(CHAR_GROUP& group, BreakKind kind) {
  // Only one step is remembered: setting thin twice after none makes thin the previous kind too.
  group.previous_space_kind = group.space_kind;
  group.space_kind = kind;
}

bool group_set_line_metrics(CHAR_GROUP& group, const LineRows& rows) {
  if (group.rows == rows) return false;
  group.rows = rows;
  group.slant = CHAR_GROUP::kSlantUnknown;
  group.stroke_widths.clear();
  return true;
}

bool group_adjust_line_metrics(CHAR_GROUP& group, const TEXT_LINE& line) {
  const LineRows& rows = group.rows;
  const int offset = trunc_plus_half(baseline_curve_value(line.baseline, group.box.left) - rows.base);
  // The rows keep their distances unless one is clamped: with a base of 100 and the baseline at
  // 103, a top of 60 becomes 63.
  auto moved = [offset](int row) { return clamp_coordinate(row + offset); };
  return offset != 0 &&
         group_set_line_metrics(group, {moved(rows.base), moved(rows.second), moved(rows.mean), moved(rows.top)});
}

namespace {

void measure_box(CHAR_GROUP& group) {
  group.box = I2BOX();
  for (const POLY_STEP* outline : group.outlines) group.box |= outline->box;
  group_forget_measures(group);
}

}  // namespace

void group_collect_outline_boxes(CHAR_GROUP& group, const DLIST<POLY_BASE>& outlines) {
  for (POLY_BASE* node : outlines) {
    if (POLY_STEP* outline = as_chain(node)) group.outlines.append_at_end(outline);
  }
  measure_box(group);
}

void group_move_outline_boxes(CHAR_GROUP& group, ISLIST<POLY_STEP>& outlines) {
  group.outlines.splice_back(outlines);
  measure_box(group);
}

void group_adopt_outlines(CHAR_GROUP& group, POLY_BASE& old_parent, POLY_BASE& new_parent) {
  for (POLY_STEP* outline : group.outlines) {
    old_parent.children.remove(outline);
    new_parent.add_child(outline);
  }
}

void group_check_outline_chops(const CHAR_GROUP& group) {
  for (const POLY_STEP* outline : group.outlines) check_chops(*outline);
}

void group_rotate(CHAR_GROUP& group, Turn turn, I2COORD size) {
  const bool right = turn == Turn::Right;
  group.box = right ? group.box.rotate_right(size) : group.box.rotate_left(size);
  const int extent = right ? size.y : size.x;
  // Kept because band_top is overwritten before its old value is used. The edges change places, so
  // the height stays: with an extent of 1000, a band of 200 to 250 becomes 750 to 800.
  const int band_top = group.band_top;
  group.band_top = clamp_coordinate(extent - group.band_bottom);
  group.band_bottom = clamp_coordinate(extent - band_top);
  group_forget_measures(group);
}

}  // namespace tevk
