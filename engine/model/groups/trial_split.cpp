// Splits that are tried on copies before the group itself changes.
#include <algorithm>
#include <memory>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// A copy of an outline on which the chain lies in the place of the chops that it was copied from.
std::unique_ptr<POLY_STEP> copy_for_cut(POLY_STEP& outline, DLIST<CHOP>& chain) {
  auto copy = std::make_unique<POLY_STEP>();
  copy->copy_from(outline);
  std::vector<CHOP*> replaced;
  for (CHOP* chop : chain) {
    // Two links lead to the double: from the chain's chop to its original on the group's outline,
    // and from there to the copy that was just made. Chops whose originals lie on another outline
    // find nothing here and are skipped.
    CHOP* on_copy = chop->copy ? chop->copy->copy : nullptr;
    if (!on_copy) continue;
    chop->outline = on_copy->outline;
    chop->copy = nullptr;
    on_copy->outline->chop_list().remove(on_copy);
    replaced.push_back(on_copy);
  }
  auto forget_replaced = [&replaced](CHOP*& link) {
    if (std::ranges::find(replaced, link) != replaced.end()) link = nullptr;
  };
  // Chops that stay on the copy may still point to replaced ones. Those links have to go before
  // the replaced chops are freed below.
  for_subtree<POLY_BASE>(*copy, [&](POLY_BASE& node) {
    POLY_STEP* inner = as_chain(&node);
    if (!inner) return;
    for (CHOP* chop : inner->chop_list()) {
      forget_replaced(chop->partner);
      forget_replaced(chop->next);
    }
  });
  for (CHOP* chop : replaced) chop_free(chop);
  // The originals must not go on pointing into the copy, which may be deleted while the group
  // lives on. The next outline's lookup also relies on finding links of its own only.
  outline.clear_chop_links();
  copy->parent = nullptr;
  check_chops(*copy);
  return copy;
}

/// Stands for the group behind the pieces, with what it was read as.
CHAR_GROUP* make_stand_in(const CHAR_GROUP& group) {
  CHAR_GROUP* stand_in = group_init_copy(group);
  stand_in->box = group.box;
  CHAR_RESULT* result = group_add_result(stand_in, nullptr);
  const CHAR_RESULT* reading = group.starting_results.front();
  if (reading && !reading->choices.empty()) {
    result->choices.append_at_end(choice_new(*reading->choices.front()));
  }
  return stand_in;
}

}  // namespace

// Cuts copies of the group's outlines and gathers the pieces by side. The group and its list stay
// as they are, so the result can be dropped or shown later.
TrialSplit group_cut_at_chops(CHAR_GROUP* group, DLIST<CHOP>& chain, I2COORD side, const DLIST<CHAR_GROUP>& groups) {
  const int value = chain.empty() ? 0 : chain.front()->value;  // the cut writes over it
  CutSides sides;
  for (POLY_STEP* outline : group->outlines) {
    if (cut_outline_at_chops(copy_for_cut(*outline, chain), chain, side, sides)) {
      // The chain was laid on this copy, which now belongs to the cut, so its chops let go of it
      // before the next outline's turn.
      for (CHOP* chop : chain) chop->outline = nullptr;
    }
  }
  // With everything on one side there is no split. The pieces come from copies, so they can be
  // deleted, and the caller gets an empty TrialSplit.
  if (sides.left.empty() || sides.right.empty()) {
    delete_poly_list(sides.left);
    delete_poly_list(sides.right);
    return {};
  }
  TrialSplit split = group_trial_chain(group, sides, groups);
  // The value has to fit a byte: 300 is stored as 255 and -5 as 0.
  split.right->cut_value = static_cast<uint8_t>(std::clamp(value, 0, 255));
  return split;
}

TrialSplit group_trial_chain(CHAR_GROUP* group, CutSides& pieces, const DLIST<CHAR_GROUP>& groups) {
  TrialSplit split;
  auto make_piece = [&](DLIST<POLY_BASE>& outlines) {
    CHAR_GROUP* piece = group_init_copy(*group);
    // Boxes are collected before the splice, after which the outlines of both pieces share one
    // list.
    group_collect_outline_boxes(*piece, outlines);
    split.outlines.splice_back(outlines);
    group_check_outline_chops(*piece);
    split.chain.append_at_end(piece);
    return piece;
  };
  split.left = make_piece(pieces.left);
  split.right = make_piece(pieces.right);
  CHAR_GROUP* stand_in = nullptr;
  if (const CHAR_GROUP* next = groups.next_of(group)) {
    stand_in = make_stand_in(*next);
    split.chain.append_at_end(stand_in);
  }
  join_at_cut(split.left, split.right, stand_in);
  // The search looks back from the pieces to what stands before them.
  for (CHAR_RESULT* result : group->ending_results) split.left->ending_results.append_at_end(result);
  return split;
}

void group_show_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* next = groups.next_of(group);
  // The left piece has only borrowed these results for the search. The references are dropped,
  // without freeing the results, before the group's own ends are moved over.
  split.left->ending_results.shallow_clear();
  move_ends(*group, split.left);
  result_set_end(*split.right->starting_results.front(), next);
  DLIST_ITERATOR<CHAR_GROUP> place(groups, group);
  for (CHAR_GROUP* piece : {split.left, split.right}) {
    split.chain.remove(piece);
    place.insert(piece);
  }
  // The group marks the place for the pieces, so it leaves the list last.
  groups.remove(group);
}

void group_hide_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups) {
  // Goes in while the left piece is still there to mark the place.
  DLIST_ITERATOR<CHAR_GROUP>(groups, split.left).insert(group);
  move_ends(*split.left, group);
  result_set_end(*split.right->starting_results.front(), nullptr);
  for (CHAR_GROUP* piece : {split.right, split.left}) {
    groups.remove(piece);
    split.chain.insert_at_front(piece);
  }
}

void group_commit_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups, POLY_REGN& region) {
  group_show_split(group, split, groups);
  group_list_clear(split.chain);
  replace_in_region(*group, split.left, split.right, region);
  // Has to be found while the group still has its outlines. The loop below empties that list, and
  // the new outlines are hung in the same place afterwards.
  POLY_BASE& place = place_in_tree(*group, region);
  while (POLY_STEP* outline = group->outlines.pop_front()) delete unlink_outline(outline);
  group_free(group);
  place.adopt_children(split.outlines);
  recount_results(split.right, groups);
}

}  // namespace tevk
