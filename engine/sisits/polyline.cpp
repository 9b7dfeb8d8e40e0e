/*
 * Measures slopes, areas, places and cut corners on a polyline, all in whole numbers. The slope
 * functions share mean_of_pieces and differ only in what they take from each piece's angle; the
 * area functions share double_area, which stays doubled until the end so that no half is lost on
 * the way. The two crossing functions turn vertices into distances from a corner, find the first
 * one below its diagonal and leave the rest to corner_cut.
 */
#include "engine/sisits/polyline.h"

#include <cstdlib>
#include <functional>

#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// The mean of what a piece is given, weighted by the pieces' lengths.
template <class Measure>
int mean_of_pieces(const POLYLINE& line, int from, int to, Measure measure) {
  // Pieces of 3 rows at 10 degrees and 1 row at 30 give (30 + 30) / 4 = 15.
  int sum = 0;
  for (int k = from; k < to; ++k) sum += line.dx[k] * measure(line.angle[k]);
  // An empty range leaves the sum at 0 and is answered before the division by its length.
  return sum == 0 ? 0 : sum / (line.x[to] - line.x[from]);
}

/// Twice the area below a piece.
int double_area(const POLYLINE& line, int piece) { return (line.y[piece] + line.y[piece + 1]) * line.dx[piece]; }
int double_area(const POLYLINE& line, int from, int to) {
  int sum = 0;
  for (int k = from; k < to; ++k) sum += double_area(line, k);
  return sum;
}

/// How far a vertex lies from a corner, along and away from the side.
struct CornerPoint {
  int along;
  int away;
};

/// How far the line between two points cuts the corner off; `inside` lies below the corner's diagonal.
int corner_cut(CornerPoint inside, CornerPoint outside) {
  // Negative or 0 for a point on the inner side of the diagonal, where `away` is at most `along`.
  const int depth = inside.away - inside.along;
  const int rise = outside.away - outside.along - depth;
  // Both points are equally far from the diagonal: the line runs parallel to it and has no single
  // crossing.
  if (rise == 0) return 0;
  // Along the line the distance to the diagonal goes from `depth` to `depth + rise`; it is 0 at the crossing.
  const int cut = div_round(256 * (inside.along * rise - depth * (outside.along - inside.along)), rise);
  return cut > 0 ? cut : 0;
}

}  // namespace

int polyline_mean_slope(const POLYLINE& line, int from, int to) {
  return mean_of_pieces(line, from, to, std::identity());
}
int polyline_mean_abs_slope(const POLYLINE& line, int from, int to) {
  return mean_of_pieces(line, from, to, [](int angle) { return std::abs(angle); });
}
int polyline_mean_slope_dev(const POLYLINE& line, int from, int to, int slope) {
  return mean_of_pieces(line, from, to, [slope](int angle) { return std::abs(angle - slope); });
}

int polyline_mean_slope_ext(const POLYLINE& line, int from, int to) {
  const int length = line.x[to] - line.x[from];
  if (length == 0) return 0;
  int slope = polyline_mean_slope(line, from, to);
  // The way from the side to the first vertex counts as a piece one row long, at half weight. With
  // y = 1 it has 45 degrees; over a length of 10 that adds 45 / 20 = 2. The other end is treated
  // alike, with the sign turned as the line goes back to the side.
  if (from == 0) slope += iatan2_deg(1, line.y[0]) / (2 * length);
  if (to == line.pieces) slope += iatan2_deg(1, -line.y[to]) / (2 * length);
  return slope;
}

int polyline_area(const POLYLINE& line, int from, int to) { return double_area(line, from, to) >> 1; }

int polyline_mean_height(const POLYLINE& line, int from, int to) {
  // A single vertex has no length to divide by, so its own height is the answer.
  if (from == to) return line.y[from];
  const int length = line.x[to] - line.x[from];
  return from > to || length == 0 ? 0 : double_area(line, from, to) / (2 * length);
}

int polyline_median_x(const POLYLINE& line, int from, int to) {
  if (from == to) return line.x[from];
  // Half of the doubled area, to be compared with doubled pieces. For x = 0, 2, 6 at a constant
  // height of 3 the pieces have 12 and 24, and half is 18. The first piece is used up and leaves
  // 6, so the answer is 2 + 4 * 6 / 24 = 3.
  int half = double_area(line, from, to) / 2;
  if (half == 0) return (line.x[from] + line.x[to]) / 2;
  int piece = from;
  while (piece + 1 < to && double_area(line, piece) < half) half -= double_area(line, piece++);
  // Inside the piece the area is taken as evenly spread, even where the piece is slanted.
  return line.x[piece] + div_round_or_self(line.dx[piece] * half, double_area(line, piece));
}

// There is one piece less than vertices, so the last piece has the index vertices - 2.
int polyline_longest_piece(const POLYLINE& line) { return prof_argmax(line.dx, 0, line.vertices - 2); }
int polyline_highest_vertex(const POLYLINE& line) { return prof_argmax(line.y, 0, line.pieces); }
int polyline_lowest_vertex(const POLYLINE& line) { return prof_argmin(line.y, 0, line.pieces); }
int profile_last_le_rec(const POLYLINE& line, int x) { return prof_last_le(line.x, 0, line.pieces, x); }
int polyline_first_x_ge(const POLYLINE& line, int x) { return prof_first_ge(line.x, 0, line.pieces, x); }

bool prof_none_negative(const POLYLINE& line, int from, int to) {
  // The turns at `from` and `to` themselves don't count, so a single piece passes both this test
  // and its counterpart below.
  for (int k = from + 1; k < to; ++k)
    if (line.turn[k] < 0) return false;
  return true;
}
bool polyline_none_positive(const POLYLINE& line, int from, int to) {
  for (int k = from + 1; k < to; ++k)
    if (line.turn[k] > 0) return false;
  return true;
}

int polyline_crossing_x(const POLYLINE& line, int distance, int level) {
  const auto from_corner = [&](int k) {
    // Seen from the end: `along` grows towards the start, and vertices within `distance` of the
    // end have none or less.
    return CornerPoint{line.x[line.pieces] - distance - line.x[k], line.y[k] - level};
  };
  for (int k = line.pieces - 1; k >= 0; --k) {
    const CornerPoint vertex = from_corner(k);
    if (vertex.along > 0 && vertex.away <= vertex.along) return corner_cut(vertex, from_corner(k + 1));
  }
  return 0;
}

int polyline_crossing_x_fwd(const POLYLINE& line, int distance, int level) {
  const auto from_corner = [&](int k) { return CornerPoint{line.x[k] - distance, line.y[k] - level}; };
  // Starts at 1 because the vertex before it is needed as the outer point.
  for (int k = 1; k <= line.pieces; ++k) {
    const CornerPoint vertex = from_corner(k);
    if (vertex.along > 0 && vertex.away <= vertex.along) return corner_cut(vertex, from_corner(k - 1));
  }
  return 0;
}

}  // namespace tevk
