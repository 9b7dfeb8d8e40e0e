#pragma once
// How the gaps of one region are found, measured and refined. All coordinates are cells.
// A gap's axis is the way it runs: horizontal between rows, vertical between columns.
#include <array>
#include <cstdint>
#include <span>

#include "engine/decomp/cell_map.h"
#include "engine/model/axis.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// What the work map holds. Gaps are painted over as `kGapCell`, which counts as empty.
constexpr uint8_t kInkCell = 127;

struct GapSearch {
  CellMap work;   // text of the region that is searched
  CellMap sizes;  // text sizes; 0 for none
  I2BOX box;      // of the region

  // Buffers for projection profiles, one longer than the map's longer side.
  std::span<float> profile;
  std::span<float> smoothed;
};

/// The region's gaps by axis. Those between rows are sorted from top to bottom, those between columns from left to
/// right.
struct GapLists {
  std::array<DLIST<CLUMP>, 2> by_axis;

  DLIST<CLUMP>& operator[](Axis axis) { return by_axis[static_cast<int>(axis)]; }
};

/// How a search began, which tells how strict it is.
enum class GapLevel : int8_t { region = 1, gap_end = 2 };

/// Appends the gaps found in `box`, judged by the text in `reach`, which may be narrower.
void find_gaps(const GapSearch& search, Axis axis, const I2BOX& box, const I2BOX& reach, GapLevel level,
               DLIST<CLUMP>& gaps);
/// Fills in the ink inside a gap and the size and density of the text beside it; may widen the gap.
void measure_gap(const GapSearch& search, CLUMP& gap);
/// How strongly a gap separates; 0 to reject it.
int score_gap(const GapSearch& search, const CLUMP& gap);

/// Moves the ends of gaps to where they meet others, drops weak ones and, while `search_ends` is set, looks for new
/// ones at loose ends.
void refine_gaps(const GapSearch& search, GapLists& gaps, bool search_ends);
/// Splits gaps where they cross; whether there was one to split.
bool split_gaps_at_crossings(const GapSearch& search, GapLists& gaps);

}  // namespace tevk
