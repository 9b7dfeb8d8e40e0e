/*
 * Decides which cuts survive and removes the rest without leaving links to freed chops. Functions
 * mark chops as rejected first; `free_rejected_chops` then clears links on the outline and its
 * inner ones, and after that `drop_rejected` takes the chops out of the lists. Good cuts have to
 * be marked before `keep_good_cuts`, which rejects what has no mark.
 */
#include "engine/chop/vector/chop_pruning.h"

#include <algorithm>

#include "engine/chop/vector/inner_outlines.h"
#include "engine/params/recog.h"

namespace tevk {
namespace {

bool is_good(const CHOP& chop) { return chop.flags.has(ChopFlag::good_cut) || chop.flags.has(ChopFlag::good_chain); }

template <class Visit>
void for_chops(POLY_STEP& outline, Visit visit) {
  for (CHOP* chop : outline.chop_list()) visit(*chop);
  for_inner_outlines(outline, [&visit](POLY_STEP& inner) { for_chops(inner, visit); });
}

/// Frees an outline's rejected chops. The ones before them stand for their part of the outline then.
void drop_rejected(POLY_STEP& outline) {
  DLIST<CHOP>& chops = outline.chop_list();
  // The list is a ring, so a rejected first chop leaves its columns to the last one.
  CHOP* before = chops.back();
  DLIST_ITERATOR<CHOP> at(chops);
  at.begin();
  while (CHOP* chop = *at) {
    if (is_rejected(*chop)) {
      before->columns.add(chop->columns);
      at.remove();
      // This happens only when the others were all rejected before it; the list is empty then.
      if (before == chop) before = chops.back();
      chop_free(chop);
    } else {
      before = chop;
      at.next();
    }
  }
  for_inner_outlines(outline, drop_rejected);
}

void free_rejected_chops(POLY_STEP& outline) {
  // Links may lead to other outlines, so they are cleared everywhere before the first chop is
  // freed.
  for_chops(outline, [](CHOP& chop) {
    if (chop.partner && (is_rejected(chop) || is_rejected(*chop.partner))) chop.partner = nullptr;
    if (chop.next && (is_rejected(chop) || is_rejected(*chop.next))) chop.next = nullptr;
    if (is_rejected(chop)) chop.flags.clear(ChopFlag::split);
  });
  if (!vecchop_keep_rejected) drop_rejected(outline);
}

}  // namespace

void prune_chops(POLY_STEP& outline) {
  for (CHOP* chop : outline.chop_list()) {
    if (!chop_is_mutual(*chop)) chop->flags.set(ChopFlag::rejected);
  }
  free_rejected_chops(outline);
}

void mark_good_cuts(const POLY_STEP& outline) {
  for (CHOP* chop : outline.chop_list()) {
    // A cut is taken up from its end on the side below 0, so that it is looked at once.
    if (chop->side > 0 || chop->next || !chop->partner || is_good(*chop) || is_rejected(*chop)) continue;
    const CHOP* end = chop_chain_end(*chop);
    if (!end || end->outline != &outline) continue;
    const auto [left, right] = std::minmax(chop->point.x, end->point.x);
    // Both sides must be wider than twice the cut's own spread. Ends at 40 and 44 with overlaps 1
    // and 2 give (4 + 3) * 2 = 14. A box up to 60 leaves 60 - 40 + 1 = 21 on the right, enough; up
    // to 53 it leaves 14, too little.
    const int width = (right - left + chop->overlap + end->overlap) * 2;
    const bool leaves_both = width < outline.box.right - left + chop->overlap &&  //
                             width < right - outline.box.left + end->overlap;
    if (!leaves_both) continue;
    const ChopFlag mark = chop->partner->next ? ChopFlag::good_chain : ChopFlag::good_cut;
    // Marks both chops of each pair on the way through a chain, and stops at its end.
    for (CHOP* at = chop; at; at = at->partner->next) {
      at->flags.set(mark);
      at->partner->flags.set(mark);
      if (at->partner == end) break;
    }
  }
}

void keep_good_cuts(POLY_STEP& outline) {
  for_chops(outline, [](CHOP& chop) {
    // One marked chop is enough to keep a mutual pair.
    const bool is_in_good_cut = chop_is_mutual(chop) && (is_good(chop) || is_good(*chop.partner));
    if (!is_in_good_cut) chop.flags.set(ChopFlag::rejected);
  });
  free_rejected_chops(outline);
}

}  // namespace tevk
