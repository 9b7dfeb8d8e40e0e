/*
 * Makes, links, copies, ranks and checks chops. Two chops joined by `partner` form a cut, and
 * `next` leads from its far end to the chop where the following cut begins, so walks along a chain
 * alternate between the two links. Copying a chain uses the `copy` field as a temporary map from
 * source to copy, which is why all copies are made before any is relinked. The comparison
 * functions only define orders, and the check logs broken links without mending them.
 */
#include "engine/model/cuts/chop.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <utility>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "host/base/log.h"

namespace tevk {
namespace {

// Compares instead of subtracting, as the difference of two distant ints could overflow.
int three_way(int a, int b) { return (a > b) - (a < b); }

/// Whether a cut may lead from one outline to the other: they are the same, siblings, or one lies in the other.
bool are_neighbours(const POLY_STEP& a, const POLY_STEP& b) {
  // The parent must not be null for siblings: two outlines that both lack one don't count as
  // neighbours.
  return &a == &b || b.parent == &a || a.parent == &b || (a.parent && a.parent == b.parent);
}

void check_outline(const POLY_STEP& outline) {
  auto report = [&outline](const char* what, const CHOP& chop) {
    const I2BOX& box = outline.box;
    global_log.logger("%s at (%d,%d) on outline at (%d,%d)->(%d,%d)\n", what, chop.point.x, chop.point.y, box.left,
                      box.top, box.right, box.bottom);
    global_log.log_action(-1, 0, "", 0);
  };
  for (const CHOP* chop : outline.chop_list()) {
    // A chop without a partner is reported here too, since it can't be mutual.
    if (!chop_is_mutual(*chop)) report("Non-mutual chop", *chop);
    if (chop->outline != &outline) report("Incorrect outline on chop", *chop);
    if (chop->partner && !are_neighbours(outline, *chop->partner->outline)) {
      report("Incorrect partner outline on chop", *chop);
    }
    // Unlike a partner, `next` must lie on the same outline, and it must point back.
    if (chop->next && (chop->next->next != chop || chop->next->outline != &outline)) {
      report("Incorrect nextchop on chop", *chop);
    }
  }
}

}  // namespace

CHOP* make_chop(I2COORD point, int side, bool ends_run, POLY_STEP& outline, int step) {
  // Corrects by a single round only: with 40 steps, -1 becomes 39 and 40 becomes 0.
  if (step < 0) step += outline.step_count;
  if (step >= outline.step_count) step -= outline.step_count;
  CHOP* chop = new CHOP;
  chop->point = point;
  chop->side = static_cast<int8_t>(side);
  chop->outline = &outline;
  chop->step = step;
  chop->flags.set(ChopFlag::full);
  chop->flags.set(ChopFlag::ends_run, ends_run);
  return chop;
}

CHOP& chop_copy(CHOP& to, CHOP& source) {
  to.point = source.point;
  to.partner = source.partner;
  to.next = source.next;
  to.copy = nullptr;
  to.outline = source.outline;
  to.step = source.step;
  to.feature = source.feature;
  to.score = source.score;
  to.value = source.value;
  to.side = source.side;
  to.type = source.type;
  to.flags = source.flags;
  to.flags.clear(ChopFlag::full);
  source.copy = &to;
  return to;
}

void clear_chop_list(DLIST<CHOP>& list) {
  while (CHOP* chop = list.pop_front()) chop_free(chop);
}

// `a` takes `b` regardless of cost, while `b` answers only if it is free or the new cut is
// strictly cheaper. If `b` holds a cut of cost 10, an offer of 10 leaves it alone and one of 9
// replaces it. The partner that `b` gives up still points at `b`, which leaves one-sided links for
// `chop_partner_kind` to grade.
void chop_set_partner(CHOP& a, CHOP* b, int cost) {
  a.partner = b;
  a.partner_cost = cost;
  if (!b || (b->partner && cost >= b->partner_cost)) return;
  b->partner = &a;
  b->partner_cost = cost;
}

// Needs the `copy` fields of the sources to be set still. A partner that wasn't copied is itself
// changed to point at the copy, so the source loses that link; an uncopied `next` is left
// untouched.
void chop_relink_copies(CHOP& copy) {
  if (copy.partner) {
    if (copy.partner->copy) {
      copy.partner = copy.partner->copy;
    } else {
      copy.partner->partner = &copy;
    }
  }
  if (copy.next && copy.next->copy) copy.next = copy.next->copy;
}

void copy_chop_chain(CHOP& first, DLIST<CHOP>& list) {
  std::vector<CHOP*> sources;
  for (CHOP* chop = &first; chop; chop = chop->partner ? chop->partner->next : nullptr) {
    // Without this stop a chain that leads back to its start would be collected forever.
    if (std::ranges::find(sources, chop) != sources.end()) break;  // a ring
    sources.push_back(chop);
    if (chop->partner) sources.push_back(chop->partner);
  }
  for (CHOP* source : sources) list.append_at_end(&chop_copy(*new CHOP, *source));
  for (CHOP* source : sources) chop_relink_copies(*source->copy);
  // Turns the link round: the source forgets its copy, so a later relinking can't mistake it for a
  // current one, and the copy now names its source.
  for (CHOP* source : sources) std::exchange(source->copy, nullptr)->copy = source;
}

CHOP* chop_chain_end(const CHOP& chop) {
  CHOP* end = chop.partner;
  // The limit ends the walk in a ring. If a chop reached by `next` has no partner, the answer is
  // null even though the chain began well.
  for (int crossings = 1; end && end->next && crossings < kMostCrossings; ++crossings) end = end->next->partner;
  return end;
}

// Grades by where the partner points back to: 0 at this chop, 1 the same but with a rejected
// partner, 2 at a chop of this one's cluster and outline, 3 at another chop at a comparable cost,
// 4 nowhere.
int chop_partner_kind(const CHOP& chop) {
  const CHOP* partner = chop.partner;
  if (!partner) return -1;
  bool rejected = partner->flags.has(ChopFlag::rejected);
  const CHOP* back = partner->partner;
  if (back == &chop) return rejected ? 1 : 0;
  if (!back) return rejected ? -1 : 4;
  bool kept = back->flags.has(ChopFlag::kept);
  if (!rejected && !kept && back->cluster == chop.cluster && back->outline == chop.outline) return 2;
  // The partner's own cut must cost more than half of this one. Against a cost of 10, a partner at
  // 6 gives 3, but one at 5 is so much better off elsewhere that the link counts as none.
  if (!kept && 2 * partner->partner_cost > chop.partner_cost) return 3;
  return -1;
}

// The flags decide only when one chop is chosen and the other passed over; then come higher value,
// lower cost and a chain that goes on. In a full tie the answer is false both ways round.
bool chop_better(const CHOP& a, const CHOP& b) {
  auto outranks = [](const CHOP& x, const CHOP& y) {
    return x.flags.has(ChopFlag::chosen) && y.flags.has(ChopFlag::passed_over);
  };
  if (outranks(a, b)) return true;
  if (outranks(b, a)) return false;
  if (a.value != b.value) return a.value > b.value;
  if (a.partner_cost != b.partner_cost) return a.partner_cost < b.partner_cost;
  auto goes_on = [](const CHOP& chop) { return chop.partner && chop.partner->next; };
  return goes_on(a) && !goes_on(b);
}

int compare_chops_by_x(const CHOP* a, const CHOP* b) { return a->point.x - b->point.x; }
int compare_chops_by_step(const CHOP* a, const CHOP* b) { return three_way(a->step, b->step); }
int compare_chops_by_value_desc(const CHOP* a, const CHOP* b) { return b->value - a->value; }
int compare_chops_by_value_asc(const CHOP* a, const CHOP* b) { return a->value - b->value; }
int compare_chops_by_side_x(const CHOP* a, const CHOP* b) {
  return a->side != b->side ? a->side - b->side : compare_chops_by_x(a, b);
}
int compare_chops_by_outline_step(const CHOP* a, const CHOP* b) {
  if (a->outline == b->outline) return compare_chops_by_step(a, b);
  // `std::less` gives a consistent order even for unrelated pointers. It serves to group chops by
  // outline; which outline comes first means nothing.
  return std::less()(a->outline, b->outline) ? -1 : 1;
}

std::string chop_text(const CHOP& chop) {
  auto point_of = [](const CHOP* other) { return other ? other->point : I2COORD(-1, -1); };
  I2COORD partner = point_of(chop.partner);
  I2COORD next = point_of(chop.next);
  char text[160];
  // Missing links print as (-1,-1), and the mask keeps the type within the four letters.
  std::snprintf(text, sizeof text, "CHOP(%d,%d), p=(%d,%d), nc=(%d,%d), t=%c, v=%d, f=0x%x", chop.point.x, chop.point.y,
                partner.x, partner.y, next.x, next.y, "XMVP"[chop.type & 3], chop.value, chop.flags.word());
  return text;
}

void check_chops(const POLY_STEP& root) {
  if (!log_is_on()) return;
  for_subtree<const POLY_BASE>(root, [](const POLY_BASE& node) {
    if (const POLY_STEP* outline = as_chain(&node)) check_outline(*outline);
  });
}

}  // namespace tevk
