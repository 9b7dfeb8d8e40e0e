#include "engine/model/cuts/chain_closing.h"

#include <algorithm>

#include "engine/model/cuts/outline_bridge.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/params/recog.h"

namespace tevk {
namespace {

constexpr std::size_t kFewestSteps = 4;

void reject_from(DLIST<CHOP>& chops, std::size_t step) {
  for (CHOP* chop : chops) {
    if (chop->step >= static_cast<int>(step)) chop->flags.set(ChopFlag::rejected);
  }
}

/// Rejects the chops on the first steps, which are gone, and moves the others.
void shift_chops(DLIST<CHOP>& chops, std::size_t gone, std::size_t new_start) {
  const int first = static_cast<int>(gone);
  for (CHOP* chop : chops) {
    if (chop->step < first) {
      chop->flags.set(ChopFlag::rejected);
    } else {
      chop->step += static_cast<int>(new_start) - first;
    }
  }
}

void drop_first_steps(OUTLINE_SEGMENT& chain, std::size_t count) {
  for (std::size_t i = 0; i < count; ++i) chain.point += POLY_STEP::direction_vector(chain.steps[i]);
  chain.steps.erase(chain.steps.begin(), chain.steps.begin() + static_cast<std::ptrdiff_t>(count));
  shift_chops(chain.chops, count, 0);
}

/// The place where one chain ends and another, or the same one, is to go on.
struct Seam {
  OUTLINE_SEGMENT& before;
  I2COORD end;  // of the chain before
  OUTLINE_SEGMENT& after;

  I2COORD gap() const { return after.point - end; }
  bool closes_chain() const { return &before == &after; }

  void cut_back(bool at_first, std::size_t count) {
    if (at_first) return drop_first_steps(after, count);
    std::vector<uint8_t>& steps = before.steps;
    for (std::size_t i = 0; i < count; ++i, steps.pop_back()) end -= POLY_STEP::direction_vector(steps.back());
    reject_from(before.chops, steps.size());
  }
};

BridgeFit fit_bridge_at(const Seam& seam, bool at_first) {
  const std::span<const uint8_t> steps = at_first ? seam.after.steps : seam.before.steps;
  if (!seam.closes_chain()) return fit_bridge(seam.gap(), {steps, at_first});

  // The other half of the chain belongs to its other end.
  const std::size_t half = steps.size() / 2;
  BridgeFit fit = fit_bridge(seam.gap(), {at_first ? steps.first(half) : steps.last(half), at_first});
  const auto meets = [&](bool is_first) { return meets_shift(seam.gap(), fit.shift, {steps, is_first}); };
  if (fit.shift > 0 && _polychop_check_fixcross && (meets(true) || meets(false))) fit.shift = 0;
  return fit;
}

/// Finds how far the bridge is shifted to clear both chains. Where no shift helps, the chain is cut back.
int settle_shift(Seam& seam) {
  int shift = 0;
  for (const bool at_first : {false, true}) {
    BridgeFit fit = fit_bridge_at(seam, at_first);
    while (fit.crossing > 0 && fit.shift == 0) {
      seam.cut_back(at_first, static_cast<std::size_t>(fit.crossing));
      fit = fit_bridge_at(seam, at_first);
    }
    shift = std::max(shift, fit.shift);
  }
  return shift;
}

/// Appends steps, but those that go back over the last ones cancel with them; answers how many do.
std::size_t append_steps(std::vector<uint8_t>& chain, std::span<const uint8_t> steps) {
  std::size_t undone = 0;
  while (undone < steps.size() && !chain.empty() && steps[undone] == (chain.back() ^ 2)) {
    chain.pop_back();
    ++undone;
  }
  chain.insert(chain.end(), steps.begin() + static_cast<std::ptrdiff_t>(undone), steps.end());
  return undone;
}

}  // namespace

void append_segment(OUTLINE_SEGMENT& first, OUTLINE_SEGMENT& second) {
  Seam seam{first, first.partner->point, second};
  const int shift = settle_shift(seam);
  const std::size_t length = first.steps.size();
  const std::size_t undone = append_steps(first.steps, bridge_steps(seam.gap(), shift));
  const std::size_t bridged = first.steps.size();
  const std::size_t undone_after = append_steps(first.steps, second.steps);

  const std::size_t second_start = bridged - undone_after;
  reject_from(first.chops, std::min(length - undone, second_start));
  shift_chops(second.chops, undone_after, second_start);
  first.chops.splice_back(second.chops);
}

std::unique_ptr<POLY_STEP> close_segment(OUTLINE_SEGMENT& body) {
  Seam seam{body, body.partner->point, body};
  const int shift = settle_shift(seam);
  std::vector<uint8_t>& steps = body.steps;
  const std::vector<uint8_t> bridge = bridge_steps(seam.gap(), shift);
  const std::size_t length = steps.size();
  const std::size_t undone = append_steps(steps, bridge);
  reject_from(body.chops, length - undone);

  // What is left of the bridge may also go back over the chain's first steps.
  const std::size_t most = std::min(bridge.size() - undone, steps.size() / 2);
  std::size_t wrapped = 0;
  while (wrapped < most && steps[wrapped] == (steps[steps.size() - 1 - wrapped] ^ 2)) ++wrapped;
  steps.resize(steps.size() - wrapped);
  drop_first_steps(body, wrapped);
  if (steps.size() < kFewestSteps) return nullptr;

  auto outline = std::make_unique<POLY_STEP>();
  const int kept = outline->set_chain(body.point, steps);
  outline->insert_chops(body.chops, static_cast<int>(steps.size()) - kept);
  outline->set_flag(NodeFlag::made_by_cut, true);
  return outline;
}

}  // namespace tevk
