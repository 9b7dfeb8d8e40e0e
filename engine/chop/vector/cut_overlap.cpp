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

void set_chop_columns(const OutlineVertices& vertices) {
  const DLIST<CHOP>& chops = vertices.outline().chop_list();
  if (chops.empty()) return;
  const std::span<const I2COORD> points = vertices.points();
  const auto reach = [&points](int from, int end) {
    int left = 32767, right = -32767;
    for (int i = from; i < end; ++i) {
      left = std::min<int>(left, points[i].x);
      right = std::max<int>(right, points[i].x);
    }
    return ColumnRange{static_cast<int16_t>(left), static_cast<int16_t>(right)};
  };
  const auto count = static_cast<int>(points.size());
  for (CHOP* chop : chops) {
    // The next chop's place belongs to both.
    const CHOP* next = chops.next_of(chop);
    chop->columns = reach(chop->step, next ? next->step + 1 : count);
  }
  chops.back()->columns.add(reach(0, chops.front()->step + 1));
}

void set_chop_overlaps(POLY_STEP& outline) {
  const ChopArcs arcs(outline);
  for (CHOP* chop : outline.chop_list()) {
    const CHOP* end = chop_chain_end(*chop);
    chop->overlap = end ? chain_overlap(*chop, *end, arcs) : 0;
  }
}

}  // namespace tevk
