/*
 * Measures how far an outline reaches sideways on the way from one chop to another. The
 * constructor numbers the chops in list order and, when there are many, joins their columns into
 * runs of 2, 4, 8 and so on, so that a query needs few lookups. Queries turn chops into places, go
 * round the end of the list where needed, and fall back to walking the links for chops of another
 * outline. Places hold only as long as the list keeps its order.
 */
#include "engine/chop/vector/chop_arcs.h"

#include <algorithm>
#include <bit>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

/// With fewer chops, going along them is faster.
constexpr std::size_t kFewestForTable = 64;

ColumnRange walk(const CHOP& from, const CHOP& to) {
  const DLIST<CHOP>& chops = from.outline->chop_list();
  ColumnRange columns;
  const CHOP* chop = &from;
  // The start is added before the test, so a way from a chop to itself goes once round the whole
  // list.
  do {
    columns.add(chop->columns);
    chop = chops.next_of(chop);
    if (!chop) chop = chops.front();
  } while (chop != &from && chop != &to && chop != from.partner);
  return columns;
}

}  // namespace

ChopArcs::ChopArcs(const POLY_STEP& outline) : outline_(&outline), runs_(1) {
  const DLIST<CHOP>& chops = outline.chop_list();
  const std::size_t count = chops.size();
  runs_.front().reserve(count);
  for (CHOP* chop : chops) {
    chop->place = static_cast<int>(runs_.front().size());
    runs_.front().push_back(chop->columns);
  }
  if (count < kFewestForTable) return;
  for (std::size_t length = 2; length <= count; length *= 2) {
    // This refers into `runs_`, so it must not be used after the `push_back` below, which may move
    // the vectors.
    const std::vector<ColumnRange>& halves = runs_.back();
    std::vector<ColumnRange> runs(count - length + 1);
    for (std::size_t i = 0; i < runs.size(); ++i) {
      runs[i] = halves[i];
      runs[i].add(halves[i + length / 2]);
    }
    runs_.push_back(std::move(runs));
  }
}

ColumnRange ChopArcs::run_columns(int first, int end) const {
  ColumnRange columns;
  if (runs_.size() == 1) {
    for (int i = first; i < end; ++i) columns.add(runs_.front()[i]);
  } else if (first < end) {
    // Two runs of the largest power of 2 that fits cover the range, and it does no harm that they
    // overlap. For places 3 to 8 the level is 2: one run covers 3 to 6, the other 5 to 8.
    const int level = std::bit_width(static_cast<unsigned>(end - first)) - 1;
    columns = runs_[level][first];
    columns.add(runs_[level][end - (1 << level)]);
  }
  return columns;
}

ColumnRange ChopArcs::columns(const CHOP& from, const CHOP& to) const {
  if (from.outline != outline_) return walk(from, to);
  const int count = static_cast<int>(runs_.front().size());
  int length = count;
  for (const CHOP* chop : {&to, static_cast<const CHOP*>(from.partner)}) {
    if (!chop || chop->outline != outline_ || chop == &from) continue;
    // Places count in a ring. With 10 chops, from 8 on to 3 is -5, so 5 steps: places 8 and 9
    // here, then 0 to 2 from the front.
    const int way = chop->place - from.place;
    length = std::min(length, way > 0 ? way : way + count);
  }
  const int end = from.place + length;
  ColumnRange columns = run_columns(from.place, std::min(end, count));
  if (end > count) columns.add(run_columns(0, end - count));
  return columns;
}

}  // namespace tevk
