/*
 * Finds partners for chops and takes back pairs that make no sensible cut. `pair_chops` sorts the
 * chops by x and lets each look outwards on the other side of the stroke for the cheapest one. The
 * choice is one-sided: a partner may itself prefer another chop. `drop_short_pairs` then frees
 * chops, while `reject_outward_cuts` just marks them and unlinks their partners.
 */
#include "engine/chop/vector/chop_pairing.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/chop/vector/inner_outlines.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kPairPrefilter = 6;      // the most that the shape of the outlines can make a cut cheaper
constexpr double kMinPairSteps = 0.5;  // of the height of small letters

/// Joins the chops when that is cheaper than what the first one has.
void try_partner(CHOP& chop, CHOP& other, const CutFrame& frame) {
  const int length = cut_deviation_cost(other.point - chop.point, chop.side, frame);
  // Spares the costlier `cut_factor` where even the best shape couldn't win. If the present cost
  // is 50, a length of 306 gives 306 / 6 = 51 and is skipped.
  if (length < 0 || (chop.partner && length / kPairPrefilter >= chop.partner_cost)) return;
  // The cap keeps the product within the range of an int before it is converted.
  const int cost = trunc_plus_half(std::min(cut_factor(chop, other, frame) * static_cast<float>(length), 1e9f));
  if (!chop.partner || cost < chop.partner_cost) chop_set_partner(chop, &other, cost);
}

bool is_short_pair(const CHOP& chop, int least_steps) {
  if (!chop_is_mutual(chop) || chop.partner->outline != chop.outline) return false;
  const int count = chop.outline->step_count;
  const int steps = std::abs(chop.step - chop.partner->step);
  // Counts the shorter way round the outline. Of 96 steps, chops at 4 and 90 are 86 apart one way,
  // so 10 the other. With a height of 20, at least 10 are needed and the pair stays.
  return (steps > count / 2 ? count - steps : steps) < least_steps;
}

/// Whether a way from the chop leads into the ink, between the steps before and behind it.
bool leads_inside(const CHOP& chop, bool inverted, I2COORD way) {
  const POLY_STEP& outline = *chop.outline;
  const int before = outline.code_at(chop.step == 0 ? outline.step_count - 1 : chop.step - 1);
  const int behind = outline.code_at(chop.step);
  const int sign = inverted ? 1 : -1;
  const auto fits = [&](int step) { return (kStepX[step] * way.y - kStepY[step] * way.x) * sign > 0; };
  const bool turns_left = ((before + 1) & 3) == behind;
  // Where the ink fills more than half the surroundings of the corner, it is enough to be on the
  // ink's side of one step. Where it fills only the inside of the corner, both must agree. A way
  // exactly along a step gives 0 and doesn't fit it.
  return turns_left == inverted ? fits(before) || fits(behind) : fits(before) && fits(behind);
}

bool leaves_ink(const CHOP& chop, bool inverted) {
  const CHOP& partner = *chop.partner;
  // The partner is joined to yet another chop at its very own point, so its own cut has no length.
  if (partner.partner && partner.partner != &chop && partner.partner->point == partner.point) return true;
  const I2COORD cut = partner.point - chop.point;
  return !leads_inside(chop, inverted, cut) || !leads_inside(partner, inverted, -cut);
}

}  // namespace

void pair_chops(const I2BOX& box, DLIST<CHOP>& chops, const CutFrame& frame) {
  chops.sort(compare_chops_by_x);
  std::vector<CHOP*> lower, upper;
  lower.reserve(chops.size());
  upper.reserve(chops.size());
  for (CHOP* chop : chops) (chop->side < 0 ? lower : upper).push_back(chop);
  std::size_t lower_before = 0, upper_before = 0;
  for (CHOP* chop : chops) {
    const bool is_lower = chop->side < 0;
    // A chop looks as far sideways as it has rows to the edge of the box. At y 30 with the top at
    // 10, that is 20 columns to either side.
    const int reach = is_lower ? chop->point.y - box.top : box.bottom - chop->point.y;
    const std::vector<CHOP*>& others = is_lower ? upper : lower;
    // Counts the chops of the other side that came earlier in the order by x. The search starts
    // there and can stop at the first one out of reach, both ways.
    const std::size_t first = is_lower ? upper_before : lower_before;
    for (std::size_t i = first; i > 0 && others[i - 1]->point.x >= chop->point.x - reach; --i) {
      try_partner(*chop, *others[i - 1], frame);
    }
    for (std::size_t i = first; i < others.size() && others[i]->point.x <= chop->point.x + reach; ++i) {
      try_partner(*chop, *others[i], frame);
    }
    ++(is_lower ? lower_before : upper_before);
  }
}

void drop_short_pairs(DLIST<CHOP>& chops, int height) {
  const int least_steps = static_cast<int>(height * kMinPairSteps);
  for (CHOP* chop : chops) {
    if (!is_short_pair(*chop, least_steps)) continue;
    chop->flags.set(ChopFlag::rejected);
    chop->partner->flags.set(ChopFlag::rejected);
  }
  // Chops that chose a rejected one without being chosen back must let go of it too, before it is
  // freed below.
  for (CHOP* chop : chops) {
    if (chop->partner && chop->partner->flags.has(ChopFlag::rejected)) chop_set_partner(*chop, nullptr, 0);
  }
  take_matching(
      chops, [](const CHOP& chop) { return chop.flags.has(ChopFlag::rejected); }, chop_free);
}

void reject_outward_cuts(POLY_STEP& outline) {
  // Tells on which side of its steps the outline has the ink; `leads_inside` reverses its test by
  // it.
  const bool inverted = outline.test_flag(NodeFlag::hole) != is_inner_outline(outline);
  for (CHOP* chop : outline.chop_list()) {
    if (chop->flags.has(ChopFlag::rejected) || !chop->partner || chop->partner->point == chop->point) continue;
    if (!leaves_ink(*chop, inverted)) continue;
    chop->flags.set(ChopFlag::rejected);
    // Only this end lets go; the partner's link back isn't touched here.
    chop->partner = nullptr;
  }
  for_inner_outlines(outline, reject_outward_cuts);
}

}  // namespace tevk
