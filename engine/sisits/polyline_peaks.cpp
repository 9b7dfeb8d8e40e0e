/*
 * Finds peaks, valleys, bumps and straight stretches by walking over the vertices or pieces of a
 * polyline. find_peaks lists the peaks, and profile_local_min goes downhill from a vertex in both
 * directions by way of valley_end. polyline_prominent_peaks puts these two together and merges
 * neighbours whose valley is too shallow. profile_find_bump and profile_jump_scan work on the
 * angles of the pieces instead, and a length of 0 tells that they found nothing.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/sisits/polyline.h"
#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// Peaks whose sides are higher than `slack`.
PolylinePeaks find_peaks(const POLYLINE& line, int slack) {
  PolylinePeaks peaks;
  if (line.vertices < 3) return peaks;
  // The line is taken to come from the side, so a first vertex that is high enough can be a peak
  // itself.
  int last = 0;
  int rising = -1;  // the vertex that the line rose to
  const auto close = [&] {
    if (rising >= 0) peaks.at.set(peaks.count++, rising);
    rising = -1;
  };
  for (int k = 0; k < line.vertices; ++k) {
    const int y = line.y[k];
    // Only single steps are compared with the slack, so a slow climb in small steps is no rise.
    // Heights 0, 5, 5, 3, 4, 0 have peaks at vertices 1 and 4 with slack 0, but only at 1 with
    // slack 2.
    if (y - last > slack) rising = k;
    if (last - y > slack) close();
    last = y;
  }
  // A line that ends high has a peak there without falling again.
  close();
  return peaks;
}

/// The end of the valley around a vertex in a direction.
int valley_end(const POLYLINE& line, int vertex, int step) {
  const int end = step < 0 ? 0 : line.pieces;
  int found = vertex;
  int lowest = line.y[vertex];
  int k = vertex;
  for (; k != end && line.y[k + step] <= lowest; k += step) {
    // Level ground is walked over, but `found` stays at the first vertex of that height.
    if (line.y[k + step] == lowest) continue;
    lowest = line.y[k + step];
    found = k + step;
  }
  constexpr int kAtSide = 2;
  if (lowest >= kAtSide) return k == end ? end : found;
  const int before = found - step;
  // Close to the side a last drop of a single pixel is left out: going down 9, 1, 0 the valley
  // ends at the 1.
  return found != vertex && before != vertex && line.y[before] == lowest + 1 ? before : found;
}

}  // namespace

PolylinePeaks prof_count_peaks(const POLYLINE& line) { return find_peaks(line, 0); }
PolylinePeaks polyline_count_peaks2(const POLYLINE& line) { return find_peaks(line, 2); }

PolylineStretch profile_local_min(const POLYLINE& line, int vertex) {
  // Searches answer -1 for no vertex; that becomes 0 here.
  vertex = std::clamp(vertex, 0, line.pieces);
  const int first = valley_end(line, vertex, -1);
  const int last = valley_end(line, vertex, 1);
  return {first, last, line.x[last] - line.x[first]};
}

ProminentPeaks polyline_prominent_peaks(const POLYLINE& line, int least_drop) {
  const PolylinePeaks all = prof_count_peaks(line);
  ProminentPeaks kept;
  if (all.count == 0) return kept;
  int current = 0;
  kept.at.set(0, all.at[0]);
  kept.valleys[0] = profile_local_min(line, all.at[0]);
  for (int i = 1; i < all.count; ++i) {
    const int peak = all.at[i];
    const PolylineStretch valley = profile_local_min(line, peak);
    const int last = kept.at[current];
    // Both sides of the valley must be deeper than `least_drop`. With 5, heights 10, 2, 9 keep
    // both peaks, as 8 and 7 are more; 10, 7, 12 become one peak at the 12.
    if (line.y[last] - line.y[kept.valleys[current].last] > least_drop &&
        line.y[peak] - line.y[valley.first] > least_drop) {
      kept.at.set(++current, peak);
      kept.valleys[current] = valley;
    } else {
      // The merged peak reaches to the end of the newcomer's valley; of two equal heights the
      // earlier one stays.
      kept.valleys[current].last = valley.last;
      if (line.y[peak] > line.y[last]) kept.at.set(current, peak);
    }
  }
  kept.count = current + 1;
  if (kept.count == 1 && line.y[kept.at[0]] < least_drop) kept.count = 0;
  return kept;
}

PolylineStretch profile_find_bump(const POLYLINE& line, const BumpSearch& search) {
  // A dent is a bump of the line turned over.
  const int sign = search.level < 1 ? -1 : 1;
  const int steep = std::abs(search.level);
  const auto angle_of = [&](int k) { return sign * (k < 0 ? iatan2_deg(1, line.y[0]) : line.angle[k]); };
  int opening = 0;
  bool inside = false;
  for (int k = search.from; k < line.pieces; ++k) {
    if (!inside) {
      inside = angle_of(k) > steep;
      opening = k;
      continue;
    }
    if (angle_of(k) >= -steep) continue;
    // The length includes the rising and the falling piece, while the answer names the vertices
    // between them. The way from the side begins at -1.
    const int length = line.x[k + 1] - (opening < 0 ? -1 : line.x[opening]);
    if (length < search.min_length) continue;
    if (length < search.max_length) return {opening + 1, k, length};
    inside = false;
    // Too long from this opening: the search goes on with the piece right behind it, so a later
    // rise can open a shorter bump.
    k = opening;
  }
  return {};
}

PolylineStretch profile_jump_scan(const POLYLINE& line, int slope, int tolerance, bool stop) {
  PolylineStretch longest;
  const auto chord = [&](int from, int to) { return vector_angle(line.x[from], line.y[from], line.x[to], line.y[to]); };
  for (int k = 0; k < line.pieces; ++k) {
    const bool own = std::abs(slope) > 89;
    const int reference = own ? line.angle[k] : slope;
    const auto fits = [&](int angle) { return std::abs(angle - reference) <= tolerance; };
    if (!fits(line.angle[k])) continue;
    PolylineStretch stretch{k, k + 1, line.dx[k]};
    for (int m = k + 1; m < line.pieces; ++m) {
      if (!fits(line.angle[m])) {
        if (stop) break;
        continue;
      }
      // The chords keep pieces of the right slope out when they lie on another level. For slope 0
      // and tolerance 10, a level piece of 10 rows and another that begins 2 rows later but 6
      // higher don't join, as the chord between them has about 27 degrees.
      if (!fits(chord(k, m)) || !fits(chord(k, m + 1))) continue;
      // Skipped pieces aren't counted, so the length can be less than the distance from first to
      // last.
      stretch.length += line.dx[m];
      stretch.last = m + 1;
    }
    if (stretch.length > longest.length) longest = stretch;
  }
  return longest;
}

}  // namespace tevk
