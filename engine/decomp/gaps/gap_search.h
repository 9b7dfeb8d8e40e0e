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
/// Whether two gaps of different fields meet; ends count.
inline bool gaps_cross(const CLUMP& gap, const CLUMP& other) {
  auto reaches = [](const CLUMP& a, const CLUMP& b) {
    return a.end_a.x <= gap_centre(b) && gap_centre(b) <= a.end_b.x;
  };
  return reaches(gap, other) && reaches(other, gap);
}

constexpr int kDefaultTextSize = 5;  // of text that has none on the map
constexpr double kInkShare = 0.06;   // of a gap's cells: so many may hold ink

/// Width that a gap needs beside text of that size. One between columns needs the less, the more lines it passes.
double least_gap_width(ClumpKind kind, double text_size, double line_count);

/// How lenient a search is: its demands are divided by the level.
constexpr int kRegionLevel = 1;
constexpr int kGapEndLevel = 2;

/// Where gaps are looked for.
struct GapSearch {
  const GapField& field;
  I2BOX box;
  int level = kRegionLevel;
};

/// Appends the gaps that lie in the box. The text of `reach`, which may be smaller, tells where to look for them.
void find_gaps(const GapSearch& search, const I2BOX& reach, DLIST<CLUMP>& gaps);
/// Appends the gaps of a band between two columns: one all along it, or one for each long stretch free of text.
void cut_band(const GapSearch& search, GapBand band, CellSpan columns, int min_length, DLIST<CLUMP>& gaps);

/// Adds rows at either side while they hold little ink, and all of them together no more than `budget`.
GapBand grow_band(const GapSearch& search, GapBand band, CellSpan columns, int budget);

/// Tells a gap the ink inside it and the size and density of the text beside it, and widens it towards that text.
void measure_gap(const GapField& field, const I2BOX& box, CLUMP& gap);
/// The rows that a gap really takes. By its thickness it reaches as far to one side as the text lies away on the other.
GapBand white_band(const GapField& field, const CLUMP& gap);
/// How strongly a gap separates; 0: it doesn't.
int score_gap(const GapField& field, const I2BOX& box, const CLUMP& gap);

/// Ties the ends of all gaps to gaps of the other direction or to the region's edge, and drops those with loose ends.
/// With `search_ends` new gaps are looked for at loose ends first.
void refine_gaps(GapField& rows, GapField& columns, bool search_ends);

enum class GapEnd { left, right };
/// New gaps of the other direction near an end of a gap: one that runs through, or one to either side of it.
struct NewCrossings {
  std::unique_ptr<CLUMP> first;
  std::unique_ptr<CLUMP> second;
};
NewCrossings search_crossing_at_end(const GapField& field, const GapField& other, const CLUMP& gap, GapEnd end);

/// Splits gaps where they cross; whether there was one to split.
bool split_gaps_at_crossings(GapField& rows, GapField& columns);

}  // namespace tevk
