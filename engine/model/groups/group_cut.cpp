// Cutting a group in place.
#include <algorithm>
#include <memory>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// Gives a group the outlines of one side, which go to their place in the tree.
void take_pieces(CHAR_GROUP& group, DLIST<POLY_BASE>& pieces, POLY_BASE& place) {
  // Must read the pieces before the tree adopts them from the list.
  group_collect_outline_boxes(group, pieces);
  place.adopt_children(pieces);
}

/// Sends every outline of the group through `cut`, and leaves the left pieces in it.
/// Returns a group of the right ones, or null when there is only one side.
template <class Cut>
CHAR_GROUP* split_outlines(CHAR_GROUP* group, POLY_REGN& region, Cut cut) {
  // Found before the loop, which empties the group and unlinks its outlines from their parent.
  POLY_BASE& place = place_in_tree(*group, region);
  CutSides sides;
  while (POLY_STEP* outline = group->outlines.pop_front()) {
    cut(std::unique_ptr<POLY_STEP>(unlink_outline(outline)), sides);
  }
  // With nothing on the left, the right pieces go back to the group itself, so the caller keeps a
  // filled group and learns from null that there was no split.
  if (sides.left.empty()) {
    take_pieces(*group, sides.right, place);
    return nullptr;
  }
  take_pieces(*group, sides.left, place);
  if (sides.right.empty()) return nullptr;
  CHAR_GROUP* piece = group_init_copy(*group);
  take_pieces(*piece, sides.right, place);
  return piece;
}

CHAR_RESULT* add_piece_result(CHAR_GROUP* piece, CHAR_GROUP* end) {
  CHAR_RESULT* result = group_add_result(piece, end);
  result_update_chop_count(*result);
  result->flags.set(ResultFlag::cut_piece);
  return result;
}

}  // namespace

// The parent of the first outline stands for the whole group; the region serves when there is no
// outline or no parent.
POLY_BASE& place_in_tree(const CHAR_GROUP& group, POLY_REGN& region) {
  const POLY_STEP* const outline = group.outlines.front();
  return outline && outline->parent ? *outline->parent : region;
}

// Afterwards the tree no longer holds the outline, and the caller has to take ownership, as
// split_outlines does with a unique_ptr.
POLY_STEP* unlink_outline(POLY_STEP* outline) {
  if (outline->parent) outline->parent->children.remove(outline);
  outline->parent = nullptr;
  return outline;
}

void join_at_cut(CHAR_GROUP* left, CHAR_GROUP* right, CHAR_GROUP* end) {
  // The right piece inherits the old right edge, so this mark must be read before the left one
  // gets its new cut. A group cut only on its left becomes a left piece cut on both sides and a
  // right piece cut only on its left.
  right->split_marks = left->split_marks & SplitMark::right_cut;
  right->split_marks.set(SplitMark::left_cut);
  left->split_marks.set(SplitMark::right_cut);
  add_piece_result(left, right);
  add_piece_result(right, end);
}

CHAR_GROUP* group_cut_outline(CHAR_GROUP* group, const OutlineCut& cut, DLIST<CHAR_GROUP>* groups, POLY_REGN& region) {
  CHAR_GROUP* piece = split_outlines(group, region, [&cut](std::unique_ptr<POLY_STEP> outline, CutSides& sides) {
    cut_outline_along_line(std::move(outline), cut, sides);
  });
  // Without a list the piece gets no results or split marks here; that is left to the caller.
  if (piece && groups) group_insert_piece(group, piece, *groups);
  return piece;
}

CHAR_GROUP* group_cut_at_chop(CHAR_GROUP* group, DLIST<CHOP>& chain, I2COORD side, DLIST<CHAR_GROUP>* groups,
                              POLY_REGN& region) {
  const int value = chain.empty() ? 0 : chain.front()->value;  // the cut writes over it
  CHAR_GROUP* piece = split_outlines(group, region, [&](std::unique_ptr<POLY_STEP> outline, CutSides& sides) {
    cut_outline_at_chops(std::move(outline), chain, side, sides);
  });
  // Needed even when nothing was split, since the group's outlines went through the cut anyway.
  group_check_outline_chops(*group);
  if (!piece) return nullptr;
  group_check_outline_chops(*piece);
  // Kept in 8 bits: 300 becomes 255.
  piece->cut_value = static_cast<uint8_t>(std::clamp(value, 0, 255));
  if (groups) group_insert_piece(group, piece, *groups);
  return piece;
}

CHAR_GROUP* group_split_outline_list(CHAR_GROUP* group, const POLY_STEP* outline, DLIST<CHAR_GROUP>& groups) {
  // The first test keeps the left side from ending up empty; the second makes sure that the loop
  // below meets the outline.
  if (outline == group->outlines.front() || !group->outlines.contains(outline)) return nullptr;
  ISLIST<POLY_STEP> before, behind;
  while (group->outlines.front() != outline) before.append_at_end(group->outlines.pop_front());
  // With outlines a, b, c and a split at b, the group keeps a and the piece gets b and c. No
  // outline is cut, so their places in the tree stay as they are.
  behind.splice_back(group->outlines);
  CHAR_GROUP* piece = group_init_copy(*group);
  group_move_outline_boxes(*group, before);
  group_move_outline_boxes(*piece, behind);
  group_insert_piece(group, piece, groups);
  return piece;
}

void group_insert_piece(CHAR_GROUP* group, CHAR_GROUP* piece, DLIST<CHAR_GROUP>& groups) {
  // The piece must stand in the list first, because its own result ends at the group behind it.
  // The recount comes last, when the longer results already run over both pieces.
  DLIST_ITERATOR<CHAR_GROUP>(groups, group).append_after(piece);
  join_at_cut(group, piece, groups.next_of(piece));
  recount_results(piece, groups);
}

}  // namespace tevk
