#pragma once
// What can be measured on a polyline between two of its vertices.
#include <array>

#include "engine/sisits/glyph_types.h"

namespace tevk {

// Mean slopes in degrees, weighted by the pieces' lengths.
int polyline_mean_slope(const POLYLINE& line, int from, int to);
int polyline_mean_abs_slope(const POLYLINE& line, int from, int to);
/// How far the slopes are from a given one.
int polyline_mean_slope_dev(const POLYLINE& line, int from, int to, int slope);
/// With half a piece from the side to an end of the polyline, and back.
int polyline_mean_slope_ext(const POLYLINE& line, int from, int to);

/// Between the polyline and the side.
int polyline_area(const POLYLINE& line, int from, int to);
inline int polyline_area_all(const POLYLINE& line) { return polyline_area(line, 0, line.pieces); }
int polyline_mean_height(const POLYLINE& line, int from, int to);
/// Where half of that area lies on each side.
int polyline_median_x(const POLYLINE& line, int from, int to);

// Places; -1 for none.
int polyline_longest_piece(const POLYLINE& line);
int polyline_highest_vertex(const POLYLINE& line);
int polyline_lowest_vertex(const POLYLINE& line);
int profile_last_le_rec(const POLYLINE& line, int x);
int polyline_first_x_ge(const POLYLINE& line, int x);

/// Whether it never turns back between two vertices, or over its whole length.
bool prof_none_negative(const POLYLINE& line, int from, int to);
bool polyline_none_positive(const POLYLINE& line, int from, int to);
inline bool profile_none_negative_rec(const POLYLINE& line) { return prof_none_negative(line, 0, line.pieces); }
inline bool polyline_none_positive_all(const POLYLINE& line) { return polyline_none_positive(line, 0, line.pieces); }

/// A stretch from one vertex to another.
struct PolylineStretch {
  int first = 0;
  int last = 0;
  int length = 0;  // 0: there is none
};

struct PolylinePeaks {
  int count = 0;
  Numbers<kMaxPieces + 1> at;  // vertices
};
PolylinePeaks prof_count_peaks(const POLYLINE& line);
/// Only those that rise by more than 2.
PolylinePeaks polyline_count_peaks2(const POLYLINE& line);
/// The valley around a vertex.
PolylineStretch profile_local_min(const POLYLINE& line, int vertex);

/// Peaks with a valley of at least `least_drop` between them, and the valleys around each.
struct ProminentPeaks : PolylinePeaks {
  std::array<PolylineStretch, kMaxPieces + 1> valleys;
};
ProminentPeaks polyline_prominent_peaks(const POLYLINE& line, int least_drop);

/// A piece steeper than `level` degrees and the next one that falls as steeply; below 1, a dent.
struct BumpSearch {
  int from = 0;  // the first piece; -1 is the way from the side
  int level = 0;
  int min_length = 0;
  int max_length = 0;  // not included
};
PolylineStretch profile_find_bump(const POLYLINE& line, const BumpSearch& search);

/// In place of a slope: that of the first piece.
constexpr int kOwnSlope = 90;
/// The longest stretch whose slopes are within a tolerance of the given one. `stop` ends it at the first other piece.
PolylineStretch profile_jump_scan(const POLYLINE& line, int slope, int tolerance, bool stop);

/// How much of the corner is missing between the polyline's end and a line at `level`, `distance` before it; in 256ths
/// of a pixel. `_fwd` looks at the start.
int polyline_crossing_x(const POLYLINE& line, int distance, int level);
int polyline_crossing_x_fwd(const POLYLINE& line, int distance, int level);

}  // namespace tevk
