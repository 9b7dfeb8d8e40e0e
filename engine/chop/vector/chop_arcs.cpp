#include "engine/chop/vector/chop_arcs.h"

#include <algorithm>
#include <bit>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

/// With fewer chops, going along them is faster.
constexpr std::size_t kFewestForTable = 64;

ColumnRange columns_of(const CHOP& chop) { return {chop.box.left, chop.box.right}; }

ColumnRange walk(const CHOP& from, const CHOP& to) {
  const DLIST<CHOP>& chops = from.outline->chop_list();
  ColumnRange columns;
  const CHOP* chop = &from;
  do {
    columns.add(columns_of(*chop));
    chop = chops.next_of(chop);
    if (!chop) chop = chops.front();
  } while (chop != &from && chop != &to && chop != from.partner);
  return columns;
}

}  // namespace

ChopArcs::ChopArcs(const POLY_STEP& outline) : outline_(&outline) {
  const DLIST<CHOP>& chops = outline.chop_list();
  if (chops.size() < kFewestForTable) return;
  std::vector<const CHOP*> by_step;
  for (const CHOP* chop : chops) by_step.push_back(chop);
  std::ranges::sort(by_step, {}, &CHOP::step);
  runs_.emplace_back();
  for (const CHOP* chop : by_step) {
    steps_.push_back(chop->step);
    runs_.front().push_back(columns_of(*chop));
  }
  for (std::size_t length = 2; length <= steps_.size(); length *= 2) {
    const std::vector<ColumnRange>& halves = runs_.back();
    std::vector<ColumnRange> runs(steps_.size() - length + 1);
    for (std::size_t i = 0; i < runs.size(); ++i) {
      runs[i] = halves[i];
      runs[i].add(halves[i + length / 2]);
    }
    runs_.push_back(std::move(runs));
  }
}

std::size_t ChopArcs::place_of(const CHOP& chop) const {
  return std::ranges::lower_bound(steps_, chop.step) - steps_.begin();
}

ColumnRange ChopArcs::run_columns(std::size_t first, std::size_t end) const {
  if (first == end) return {};
  const int level = std::bit_width(end - first) - 1;
  ColumnRange columns = runs_[level][first];
  columns.add(runs_[level][end - (std::size_t{1} << level)]);
  return columns;
}

ColumnRange ChopArcs::columns(const CHOP& from, const CHOP& to) const {
  if (steps_.empty() || from.outline != outline_) return walk(from, to);
  const std::size_t first = place_of(from);
  const std::size_t count = steps_.size();
  std::size_t length = count;
  for (const CHOP* chop : {&to, static_cast<const CHOP*>(from.partner)}) {
    if (!chop || chop->outline != outline_) continue;
    const std::size_t place = place_of(*chop);
    if (place != first) length = std::min(length, place > first ? place - first : place + count - first);
  }
  ColumnRange columns = run_columns(first, std::min(first + length, count));
  if (first + length > count) columns.add(run_columns(0, first + length - count));
  return columns;
}

}  // namespace tevk
