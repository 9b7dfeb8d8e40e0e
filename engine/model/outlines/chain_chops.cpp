// The chops that lie on a chain and on those inside it.
#include <vector>

#include "host/base/list_moves.h"

#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

template <class Visit>
void for_chains(POLY_STEP& root, Visit visit) {
  for_subtree<POLY_BASE>(root, [&visit](POLY_BASE& node) {
    if (POLY_STEP* chain = as_chain(&node)) visit(*chain);
  });
}

bool is_paired(const CHOP& chop) { return chop_is_mutual(chop) && !is_rejected(*chop.partner); }

/// Whether a cut on `outline` may go on over the other outline: the one around it, or one beside or inside it.
bool may_cross(const POLY_STEP& outline, const POLY_STEP& other, bool with_parent) {
  if (&other == &outline || &other == outline.parent) return true;
  // With the parent in play the cut may go on to siblings; without it, to outlines directly
  // inside.
  return other.parent && other.parent == (with_parent ? outline.parent : &outline);
}

/// Whether the cut that starts at the chop leads through to an end.
bool is_sound(const POLY_STEP& outline, const CHOP& first, bool with_parent) {
  const CHOP* at = &first;
  const POLY_STEP* on = first.outline;
  // Each round crosses from a chop to its partner and goes on from the chop joined to that one. A
  // partner with nothing after it is the end of the cut. The limit also stops links that run in a
  // circle.
  for (int i = 0; i < kMostCrossings; ++i) {
    // The next chop has to lie on the outline that the last crossing arrived at.
    if (is_rejected(*at) || !is_paired(*at) || at->outline != on) return false;
    const CHOP* across = at->partner;
    if (!may_cross(outline, *across->outline, with_parent)) return false;
    if (!across->next) return true;
    on = across->outline;
    at = across->next;
  }
  return false;
}

void reject_chain(CHOP* chop) {
  // Accepts null, since a chop may have no `next` to start from.
  for (int i = 0; i < kMostCrossings && chop; ++i) {
    chop->flags.set(ChopFlag::rejected);
    if (!chop_is_mutual(*chop)) return;
    chop->partner->flags.set(ChopFlag::rejected);
    chop = chop->partner->next;
  }
}

}  // namespace

// Takes over all chops of the list. Those whose point isn't found on the chain are kept too, but
// flagged as rejected.
void POLY_STEP::insert_chops(DLIST<CHOP>& list, int window) {
  if (list.empty()) return;
  list.sort(compare_chops_by_step);
  DLIST_ITERATOR<CHOP> next(list);
  CHOP* chop = next.begin();
  auto settle = [&](int at, bool found) {
    chop->outline = this;
    chop->step = at;
    if (!found) chop->flags.set(ChopFlag::rejected);
    chop = next.next();
  };
  int i = 0;
  for (ChainStep step : steps()) {
    // A chop is looked for from `window` steps before its own step up to that step. With step 40
    // and window 3, steps 37 to 40 are compared; if none has its point, it is rejected at 40. One
    // pass is enough because the chops come sorted by step.
    while (chop && i >= chop->step - window) {
      bool found = chop->point == I2COORD(step.x, step.y);
      if (!found && i < chop->step) break;
      settle(i, found);
    }
    ++i;
  }
  while (chop) settle(0, false);
  chops_.splice_back(list);
  // Step order served the pass above only; the chain keeps its chops by falling value.
  chops_.sort(compare_chops_by_value_desc);
}

void POLY_STEP::mark_unpaired_chops(bool with_parent) {
  std::vector<POLY_STEP*> chains;
  for_chains(*this, [&chains](POLY_STEP& chain) { chains.push_back(&chain); });
  for (POLY_STEP* chain : chains) {
    // Flagging single chops first lets the walks below stop at them.
    for (CHOP* chop : chain->chops_) {
      if (!is_paired(*chop)) chop->flags.set(ChopFlag::rejected);
    }
  }
  for (auto chain = chains.rbegin(); chain != chains.rend(); ++chain) {
    for (CHOP* chop : (*chain)->chops_) {
      // Inner chains have their parent within this tree, so the argument matters for the outermost
      // chain only.
      if (is_sound(**chain, *chop, with_parent || *chain != this)) continue;
      reject_chain(chop);
      // The cut runs both ways from the chop: over its partner, and over the chop joined to it by
      // `next`. Both halves fall.
      reject_chain(chop->next);
    }
  }
}

void POLY_STEP::remove_flagged_chops() {
  // Some lead to outlines elsewhere, whose chops stay. All links are undone before the first chop goes.
  for_chains(*this, [](POLY_STEP& chain) {
    for (CHOP* chop : chain.chops_) {
      if (!is_rejected(*chop)) continue;
      if (chop_is_mutual(*chop)) chop->partner->partner = nullptr;
      // The neighbour may be joined to another chop by now, and such a link has to stay.
      if (chop->next && chop->next->next == chop) chop->next->next = nullptr;
    }
  });
  for_chains(*this, [](POLY_STEP& chain) { take_matching(chain.chops_, is_rejected, chop_free); });
}

void POLY_STEP::relink_chop_copies() {
  for_chains(*this, [](POLY_STEP& chain) {
    for (CHOP* chop : chain.chops_) chop_relink_copies(*chop);
  });
}

void POLY_STEP::clear_chop_links() {
  for_chains(*this, [](POLY_STEP& chain) {
    for (CHOP* chop : chain.chops_) chop->copy = nullptr;
  });
}

void POLY_STEP::free_all_chops() {
  for_chains(*this, [](POLY_STEP& chain) { clear_chop_list(chain.chops_); });
}

}  // namespace tevk
