#include "engine/chop/vector/cut_overlap.h"

#include <algorithm>

#include "engine/chop/vector/inner_outlines.h"

namespace tevk {
namespace {

enum class Side { left, right };

/// Measures what lies along the outline on one side of a cut. It is the cut that counts, and what reaches over it.
class Overlap {
 public:
  Overlap(Side side, const ChopArcs& arcs) : way_(side == Side::left ? -1 : 1), arcs_(arcs) {}

  /// Takes in the outline from one end of a crossing to the other.
  void add_arc(const CHOP& from, const CHOP& to) {
    cut_ = std::max(cut_, std::max(way_ * from.point.x, way_ * to.point.x));
    if (from.outline != to.outline) return;
    const ColumnRange columns = arcs_.columns(from, to);
    reach_ = std::max<int>(reach_, way_ < 0 ? -columns.left : columns.right);
  }
  int width() const { return std::max(0, reach_ - cut_); }

 private:
  static constexpr int kNone = -100000;

  int way_;
  const ChopArcs& arcs_;
  int cut_ = kNone;
  int reach_ = kNone;
};

/// Where the outline lies that leads from a chop to the end of its cut.
Side side_of_arc(const CHOP& chop) {
  return chop.outline->test_flag(NodeFlag::hole) != (chop.side < 0) ? Side::left : Side::right;
}
Side opposite(Side side) { return side == Side::left ? Side::right : Side::left; }

}  // namespace

int chain_overlap(const CHOP& chop, const CHOP& chain_end, const ChopArcs& arcs) {
  if (chop.outline != chain_end.outline) return 0;
  Overlap overlap(side_of_arc(chop), arcs);
  overlap.add_arc(chop, chain_end);
  const CHOP* across = chop.partner;
  for (int i = 0; i < kMostCrossings && across && across != &chain_end && across->next; ++i) {
    overlap.add_arc(*across->next, *across);
    across = across->next->partner;
  }
  return overlap.width();
}

int chain_array_overlap(std::span<CHOP* const> chain, const ChopArcs& arcs) {
  const CHOP& first = *chain.front();
  const CHOP& last = *chain.back();
  if (first.outline != last.outline) return 0;
  const Side side = side_of_arc(first);
  Overlap ahead(side, arcs);
  Overlap behind(opposite(side), arcs);
  ahead.add_arc(first, last);
  behind.add_arc(last, first);
  for (std::size_t i = 2; i < chain.size(); i += 2) {
    ahead.add_arc(*chain[i], *chain[i - 1]);
    if (chain[i]->outline == chain[i - 1]->outline) behind.add_arc(*chain[i - 1], *chain[i]);
  }
  return ahead.width() + behind.width();
}

void set_chop_boxes(POLY_STEP& outline) {
  const DLIST<CHOP>& chops = outline.chop_list();
  if (chops.empty()) return;
  CHOP* next = chops.front();
  CHOP* current = chops.back();
  current->box = I2BOX(current->point, current->point);
  // Plain numbers stay in registers as a box doesn't.
  int left = current->point.x, right = left, top = current->point.y, bottom = top;
  const auto take_in = [&](const ChainStep& at) {
    left = std::min(left, at.x);
    right = std::max(right, at.x);
    top = std::min(top, at.y);
    bottom = std::max(bottom, at.y);
  };
  int i = 0, next_step = next->step;
  for (const ChainStep step : outline.steps()) {
    take_in(step);
    for (; next_step == i; next_step = next ? next->step : -1) {
      current->box |= I2BOX(left, top, right, bottom);
      current = next;
      if (chops.back() != next) current->box = I2BOX();
      left = right = step.x;
      top = bottom = step.y;
      next = chops.next_of(next);
    }
    ++i;
  }
  current->box |= I2BOX(left, top, right, bottom);
  for_inner_outlines(outline, [](POLY_STEP& inner) { set_chop_boxes(inner); });
}

void set_chop_overlaps(POLY_STEP& outline) {
  const ChopArcs arcs(outline);
  for (CHOP* chop : outline.chop_list()) {
    const CHOP* end = chop_chain_end(*chop);
    chop->link_cost = end ? chain_overlap(*chop, *end, arcs) : 0;
  }
}

}  // namespace tevk
