// Where gaps of the two directions meet.
#include "engine/decomp/gaps/gap_crossings.h"

#include <cmath>

#include "engine/decomp/gaps/gap_measures.h"
#include "engine/decomp/gaps/gap_profiles.h"
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {
namespace {

enum class Side { above, below };

/// Looks for gaps of the other direction that meet a gap near its end.
class EndSearch {
 public:
  EndSearch(const GapField& field, const GapField& other, const CLUMP& gap, GapEnd end)
      : field_(field), other_(other), gap_(gap), end_(end) {
    const int middle = static_cast<int>(gap.end_a.x + gap.end_b.x) / 2;
    if (end == GapEnd::left) {
      half_ = {static_cast<int>(gap.end_a.x), middle};
      columns_ = {std::max<int>(field.box.left, static_cast<int>(gap.end_a.x - gap.thickness)), middle};
    } else {
      half_ = {middle, static_cast<int>(gap.end_b.x)};
      columns_ = {middle, std::min<int>(field.box.right, static_cast<int>(gap.end_b.x + gap.thickness))};
    }
  }

  /// The nearest one to the end.
  std::unique_ptr<CLUMP> search(Side side) const {
    const float y = gap_centre(gap_);
    I2BOX box(columns_.first, field_.box.top, columns_.end, field_.box.bottom);
    if (side == Side::above) {
      box.bottom = static_cast<int16_t>(y + 0.5f);
    } else {
      box.top = static_cast<int16_t>(y - 0.5f);
    }
    GapList found;
    find_gaps({other_, mirrored(box), kGapEndLevel}, mirrored(up_to_next_gap(box, side)), found);

    CLUMP* nearest = nullptr;
    for (CLUMP* crossing : found) {
      const float depth = depth_of(*crossing);
      if (depth < 0 || depth >= gap_.length / 2 || crossing->end_a.x > y || y > crossing->end_b.x) continue;
      if (!nearest || depth < depth_of(*nearest)) nearest = crossing;
    }
    if (nearest) found.remove(nearest);
    return std::unique_ptr<CLUMP>(nearest);
  }

 private:
  /// How far inside the gap another one crosses it, seen from the end.
  float depth_of(const CLUMP& crossing) const {
    const float x = gap_centre(crossing);
    return end_ == GapEnd::left ? x - gap_.end_a.x : gap_.end_b.x - x;
  }

  /// The part of the box between the gap and the next one that lies over the end's half of it.
  I2BOX up_to_next_gap(I2BOX box, Side side) const {
    const CLUMP* next = nullptr;
    auto distance = [&](const CLUMP& gap) {
      return side == Side::above ? gap_centre(gap_) - gap_centre(gap) : gap_centre(gap) - gap_centre(gap_);
    };
    for (const CLUMP* gap : field_.gaps) {
      if (distance(*gap) <= 0 || gap->end_a.x >= half_.end || gap->end_b.x <= half_.first) continue;
      if (!next || distance(*gap) < distance(*next)) next = gap;
    }
    if (next && side == Side::above) box.top = std::max(box.top, static_cast<int16_t>(gap_top(*next)));
    if (next && side == Side::below) box.bottom = std::min(box.bottom, static_cast<int16_t>(gap_bottom(*next)));
    return box;
  }

  const GapField& field_;
  const GapField& other_;
  const CLUMP& gap_;
  GapEnd end_;
  CellSpan half_;     // of the gap
  CellSpan columns_;  // that are searched: the half and what lies before the end
};

/// Splits a gap at x when that lies inside it; the right part follows it in the list.
bool split_gap(GapField& field, CLUMP& gap, float x) {
  if (x <= gap.end_a.x || gap.end_b.x <= x) return false;
  CLUMP* rest = clump_new(gap);
  DLIST_ITERATOR<CLUMP>(field.gaps, &gap).append_after(rest);
  set_gap_ends(*rest, x, gap.end_b.x);
  set_gap_ends(gap, gap.end_a.x, x);
  rest->start_done = gap.end_done = true;
  measure_gap(field, field.box, gap);
  measure_gap(field, field.box, *rest);
  return true;
}

}  // namespace

NewCrossings search_crossing_at_end(const GapField& field, const GapField& other, const CLUMP& gap, GapEnd end) {
  const float left = gap.end_a.x, right = gap.end_b.x, width = gap.thickness;
  const bool is_short = end == GapEnd::left ? static_cast<int>(right) <= static_cast<int>(left + width)
                                            : static_cast<int>(left) >= static_cast<int>(right - 1 - width);
  if (is_short) return {};

  const EndSearch search(field, other, gap, end);
  std::unique_ptr<CLUMP> above = search.search(Side::above), below = search.search(Side::below);
  if (!above) return {std::move(below), nullptr};
  if (below && std::abs(gap_centre(*above) - gap_centre(*below)) < 0.5f) {
    set_gap_ends(*above, std::min(above->end_a.x, below->end_a.x), std::max(above->end_b.x, below->end_b.x));
    below = nullptr;
  }
  return {std::move(above), std::move(below)};
}

bool split_gaps_at_crossings(GapField& rows, GapField& columns) {
  bool has_split = false;
  for (CLUMP* row : rows.gaps) {
    for (CLUMP* column : columns.gaps) {
      if (!gaps_cross(*row, *column)) continue;
      has_split |= split_gap(rows, *row, gap_centre(*column));
      has_split |= split_gap(columns, *column, gap_centre(*row));
    }
  }
  return has_split;
}

}  // namespace tevk
