/*
 * Splits a group again and again, each time at the marked chop nearest to its middle, until a
 * piece has no mark left or a trial cut fails. A trial that works is committed to the list of
 * groups before its two halves are looked at in turn, so the recursion hands back just the
 * outermost pieces. The iterator is then moved to the last one. When there is a classifier and the
 * group did come apart, the pieces are classified one after the other, in list order.
 */
#include "engine/chop/vector/group_split.h"

#include <cstdlib>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/slots/slot_run.h"

namespace tevk {
namespace {

/// The chop nearest to the group's middle at which it is to be split; null when there is none.
CHOP* middle_split(const CHAR_GROUP& group) {
  const int middle = group.box.centre().x;
  const auto distance = [middle](const CHOP& chop) { return std::abs(chop.point.x - middle); };
  CHOP* nearest = nullptr;
  for (POLY_STEP* outline : group.outlines) {
    for (CHOP* chop : outline->chop_list()) {
      if (chop->side > 0 || chop->next || !chop->flags.has(ChopFlag::split)) continue;
      if (!nearest || distance(*chop) < distance(*nearest)) nearest = chop;
    }
  }
  return nearest;
}

struct GroupPieces {
  CHAR_GROUP* first;
  CHAR_GROUP* last;
};

GroupPieces split_group_at_marks(CHAR_GROUP& group, DLIST<CHAR_GROUP>& groups, const TEXT_LINE& line,
                                 POLY_REGN& region) {
  const GroupPieces whole{&group, &group};
  CHOP* start = middle_split(group);
  if (!start) return whole;
  OwnedChops chain;
  copy_chop_chain(*start, chain);
  TrialSplit split = group_cut_at_chops(&group, chain, group_slant(group), groups);
  // A trial without a left piece ends the matter here: the group comes back whole, as both first
  // and last, and its other marks aren't tried.
  if (!split.left) return whole;
  CHAR_GROUP& left = *split.left;
  CHAR_GROUP& right = *split.right;
  for (CHAR_GROUP* piece : {&left, &right}) group_adjust_line_metrics(*piece, line);
  group_commit_split(&group, split, groups, region);
  return {split_group_at_marks(left, groups, line, region).first,
          split_group_at_marks(right, groups, line, region).last};
}

void classify(CHAR_GROUP& piece, CLASSIFIER_SLOT& slot, DLIST<CHAR_GROUP>& groups) {
  CHAR_RESULT* result = piece.starting_results.front();
  classify_with_slot(slot, {.result = result, .groups = &groups, .choices = &result->choices});
}

}  // namespace

void vectchop_split_group(DLIST_ITERATOR<CHAR_GROUP>& place, const TEXT_LINE& line, CLASSIFIER_SLOT* slot,
                          POLY_REGN& region) {
  DLIST<CHAR_GROUP>& groups = place.list();
  const auto [first, last] = split_group_at_marks(**place, groups, line, region);
  place.set_at(last);
  // Equal ends mean that nothing was split, so there is no new piece to classify.
  if (!slot || first == last) return;
  for (CHAR_GROUP* piece = first;; piece = groups.next_of(piece)) {
    classify(*piece, *slot, groups);
    if (piece == last) return;
  }
}

}  // namespace tevk
