#pragma once
// How the white gaps of one region are found, measured and tied to each other. All lengths are cells.
// Gaps between columns are searched as if they were gaps between rows, on maps that are mirrored at the diagonal:
// everywhere here x runs along the gap and y across it.
#include <memory>
#include <vector>

#include "engine/decomp/cell_map.h"
#include "engine/model/outlines/clump.h"
#include "host/base/list.h"

namespace tevk {

struct GapList : DLIST<CLUMP> {
  GapList() = default;
  ~GapList() { delete_clump_list(*this); }
};

/// Rows of cells, ends included.
struct GapBand {
  int first;
  int last;

  constexpr int height() const { return last - first + 1; }
};

/// Counts the ink of a band between two columns without a look at its cells.
class InkSums {
 public:
  /// Takes the part of the map that lies in the box; all that is counted must lie there.
  void add_up(const CellMap& ink, const I2BOX& box);
  int count(GapBand band, CellSpan columns) const {
    const int *above = row(band.first), *last = row(band.last + 1);
    return last[columns.end] - last[columns.first] - above[columns.end] + above[columns.first];
  }

 private:
  /// By columns: the ink to the left of each, and above the row.
  const int* row(int y) const { return sums_.data() + static_cast<std::ptrdiff_t>(y - top_) * stride_ - left_; }

  int left_ = 0;
  int top_ = 0;
  int stride_ = 0;
  std::vector<int> sums_;
};

/// The gaps of one direction and what they are searched on.
struct GapField {
  ClumpKind kind;  // `row` or `column`
  CellMap ink;     // 1 for the region's text
  CellMap sizes;   // of that text, in half cells; 0 for none
  I2BOX box;       // of the region
  const InkSums& ink_sums;

  GapList gaps = {};  // from top to bottom, then from left to right
};

/// The same place in the field of the other direction.
constexpr I2BOX mirrored(const I2BOX& box) { return {box.top, box.left, box.bottom, box.right}; }

inline float gap_centre(const CLUMP& gap) { return gap.end_a.y; }
inline float gap_top(const CLUMP& gap) { return gap_centre(gap) - gap.thickness / 2; }
inline float gap_bottom(const CLUMP& gap) { return gap_centre(gap) + gap.thickness / 2; }
inline void set_gap_ends(CLUMP& gap, float left, float right) {
  gap.end_a.x = left;
  gap.end_b.x = right;
  gap.length = right - left;
}
/// Whether two gaps of one field lie side by side for more than half the length of one of them.
inline bool gaps_overlap(const CLUMP& gap, const CLUMP& other) {
  const float common = std::min(gap.end_b.x, other.end_b.x) - std::max(gap.end_a.x, other.end_a.x);
  return gap_top(other) <= gap_bottom(gap) && gap_top(gap) <= gap_bottom(other) &&
         (common > gap.length / 2 || common > other.length / 2);
}
inline bool overlaps_any_gap(const CLUMP& gap, const DLIST<CLUMP>& gaps) {
  for (const CLUMP* other : gaps) {
    if (other != &gap && gaps_overlap(gap, *other)) return true;
  }
  return false;
}
/// Whether two gaps of different fields meet; ends count.
inline bool gaps_cross(const CLUMP& gap, const CLUMP& other) {
  auto reaches = [](const CLUMP& a, const CLUMP& b) {
    return a.end_a.x <= gap_centre(b) && gap_centre(b) <= a.end_b.x;
  };
  return reaches(gap, other) && reaches(other, gap);
}

constexpr int kDefaultTextSize = 5;  // of text that has none on the map
constexpr double kInkShare = 0.06;   // of a gap's cells: so many may hold ink

/// How lenient a search is: its demands are divided by the level.
constexpr int kRegionLevel = 1;
constexpr int kGapEndLevel = 2;

/// Where gaps are looked for.
struct GapSearch {
  const GapField& field;
  I2BOX box;
  int level = kRegionLevel;
};

enum class GapEnd { left, right };
/// New gaps of the other direction near an end of a gap: one that runs through, or one to either side of it.
struct NewCrossings {
  std::unique_ptr<CLUMP> first;
  std::unique_ptr<CLUMP> second;
};

}  // namespace tevk
