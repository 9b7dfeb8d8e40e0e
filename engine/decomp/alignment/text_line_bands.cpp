#include "engine/decomp/alignment/text_line_bands.h"

#include <algorithm>
#include <optional>

#include "engine/decomp/alignment/group_grid.h"
#include "engine/params/decomp.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// The window, in sizes of the group.
constexpr double kReachBeside = 1.5;
constexpr double kReachAbove = 2.3;

constexpr double kLineInk = 0.33;    // of the peak beside the group: a row with more belongs to the line
constexpr int kMaxSpan = 10;         // heights of the group
constexpr int kInkForEachWidth = 2;  // so many times the group's width tell a line as well

struct Band {
  int top;
  int bottom;

  int span() const { return bottom - top; }
};

int peak_beside(const RowProfile& ink, const I2BOX& box) {
  int peak = 0;
  for (int row = std::max<int>(box.top, ink.top); row < std::min<int>(box.bottom, ink.bottom()); ++row) {
    peak = std::max(peak, ink[row]);
  }
  return peak;
}

/// Where the first gap of so many rows begins on the way to the end of the window, whose last row doesn't count.
std::optional<int> first_gap(const RowProfile& ink, int from, int step, int rows) {
  const int end = step < 0 ? ink.top : ink.bottom();
  // Ink in the last row of a gap rules out all places up to it, so most rows aren't looked at.
  for (int last = from + (rows - 1) * step; (end - last) * step > 0;) {
    int row = last;
    while (ink[row] == 0 && row != from) row -= step;
    if (ink[row] == 0) return from;
    from = row + step;
    last = from + (rows - 1) * step;
  }
  return {};
}

bool is_framed_by_gaps(const RowProfile& ink, const I2BOX& box, const ClumpLimits& limits) {
  const std::optional<int> above = first_gap(ink, box.top, -1, limits.min_gap_rows);
  const std::optional<int> below = first_gap(ink, box.bottom, 1, limits.min_gap_rows);
  return above && below && *below - *above < limits.min_band_distance;
}

/// The first row that doesn't belong to the line any more. A line ends where its ink gets thin or, beyond a thin
/// place, doubles again.
int line_end(const RowProfile& ink, int from, int step, int peak, bool up_to_gap) {
  const int least = up_to_gap ? 0 : static_cast<int>(dblmuldbl(kLineInk, peak));
  int lowest = 2 * peak;
  int row = from;
  for (; ink.covers(row) && ink[row] > least && ink[row] < 2 * lowest; row += step) {
    if (!up_to_gap) lowest = std::min(lowest, ink[row]);
  }
  return row;
}

/// Grows a low band to the height of a text line, towards the side with more ink.
Band grown(const Band& band, const RowProfile& ink, int height) {
  const int highest = std::max(band.bottom - height, ink.top);
  const int lowest = std::min(band.top + height, ink.bottom());
  int above = 0, below = 0;
  for (int row = band.top - 1; row >= highest; --row) above += ink[row];
  for (int row = band.bottom + 1; row <= lowest; ++row) below += ink[row];
  return above <= below ? Band{band.top, lowest} : Band{highest, band.bottom};
}

void set_band(CHAR_GROUP& clump, const Band& band) {
  clump.band_top = clamp_coordinate(band.top);
  clump.band_bottom = clamp_coordinate(band.bottom);
}

void set_line(CHAR_GROUP& clump, const Band& line) {
  clump.rows.top = clamp_coordinate(line.top);
  clump.rows.second = clamp_coordinate(line.bottom);
}

/// The line around a low group; none when nothing beside it tells one.
std::optional<Band> find_line(const RowProfile& ink, const I2BOX& box, int peak, const ClumpLimits& limits) {
  const bool up_to_gap = is_framed_by_gaps(ink, box, limits);
  const Band band{line_end(ink, box.top, -1, peak, up_to_gap), line_end(ink, box.bottom, 1, peak, up_to_gap)};
  if (band.span() > kMaxSpan * box.height() && band.span() > limits.max_band_span) return {};
  if (band.top < ink.top && band.bottom > ink.bottom()) return {};
  if (peak < limits.min_line_ink && peak < kInkForEachWidth * box.width()) return {};
  return band.span() < limits.tall_height ? grown(band, ink, limits.tall_height) : band;
}

}  // namespace

void compute_clump_band(CLUMP_BUCKETS& grid, CHAR_GROUP& clump) {
  const I2BOX& box = clump.box;
  const ClumpLimits& limits = grid.limits();
  const Band own{box.top, box.bottom};
  if (box.height() > limits.tall_height || limits.is_broad(box)) {
    set_band(clump, own);
    set_line(clump, own);
    return;
  }

  const RowProfile ink = grid.row_profile(grid.window(box, kReachBeside, kReachAbove));
  const int peak = peak_beside(ink, box);
  const int middle = (box.top + box.bottom) / 2;
  const std::optional<Band> line = find_line(ink, box, peak, limits);
  set_line(clump, line.value_or(Band{middle, middle}));
  if (line && peak >= limits.min_line_ink) {
    set_band(clump, _makeline_fix_29 && line->span() != 0 ? own : *line);
    return;
  }
  // Alone, or with too little beside it to be scored.
  set_band(clump, {middle, middle});
  clump.align_score = clump.nbr_score = -1;
  clump.band_mark = 0;
}

void compute_clump_bands(CLUMP_BUCKETS& grid) {
  for (CHAR_GROUP* clump : grid.clumps()) {
    if (run_is_cancelled()) return;
    if (clump->band_mark == kBandUnknown) compute_clump_band(grid, *clump);
  }
}

}  // namespace tevk
