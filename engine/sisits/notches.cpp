/*
 * Closes narrow notches in a glyph's left or right outline by drawing a line of ink across their
 * mouths. The peaks of the bays in `poly_a` are the candidates; find_mouth checks depth, steepness
 * and width and picks the two ends, and close_mouth draws between them. The side's profile must be
 * up to date beforehand, and it isn't renewed here, so it no longer matches the bitmap once a
 * notch is closed.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/polyline.h"
#include "engine/sisits/shape_measures.h"
#include "engine/sisits/side_profile.h"

namespace tevk {
namespace {

/// The line across a notch's mouth, from row to row.
struct Mouth {
  int rows() const { return row1 - row0; }
  int rise() const { return distance1 - distance0; }
  int angle() const { return iatan2_deg(rows(), rise()); }
  /// In 512ths of a pixel.
  int length() const { return secant_of(angle()) * rows(); }

  int row0;
  int row1;
  int distance0;
  int distance1;
};

/// The widest mouth that is closed, in 512ths of a pixel.
int widest_mouth(const SIDE_PROFILE& side, bool transposed) {
  // Grows with the larger side between fixed limits: size 30 gives 2204, about 4.3 pixels, which a
  // transposed glyph raises to 2304, or 4.5.
  const int size = std::max(side.count, side.range);
  return std::clamp((9728 * size - 9664) / 128, transposed ? 2304 : 1792, 3328);
}

/// The mouth of the notch at a bay's vertex, unless it is no notch or too wide.
std::optional<Mouth> find_mouth(const SIDE_PROFILE& side, int vertex, int widest) {
  const POLYLINE& bays = side.poly_a;
  const int depth = bays.y[vertex];
  // The notch reaches on both sides to the nearest vertex at least 2 pixels shallower; without one
  // on either side it is no notch.
  const int first = prof_last_le(bays.y, 0, vertex, depth - 2);
  const int last = prof_first_le(bays.y, vertex, bays.pieces, depth - 2);
  constexpr int kSteep = 60;
  if (first < 0 || last < 0 || last - first > 3) return {};
  // Both walls must be steep: the outline goes in by 60 degrees or more and comes out likewise.
  if (bays.angle[first] < kSteep || bays.angle[last - 1] > -kSteep) return {};
  if (512 * (bays.x[last] - bays.x[first]) > 3 * widest / 2) return {};

  // `poly.y` less the depth is the envelope at the vertex. Rows count as inside when they lie
  // deeper than about two thirds of the bay: for depth 6, more than 4 behind the envelope.
  const int inside = std::max({(86 * depth + 64) / 128, bays.y[first], bays.y[last]}) + side.poly.y[vertex] - depth;
  const int from = prof_first_ge(side.values, bays.x[first] + 1, bays.x[last] - 1, inside + 1);
  const int to = prof_last_ge(side.values, bays.x[first] + 1, bays.x[last] - 1, inside + 1);
  if (from < 0) return {};
  // The ends are the last row before the inside and the first one after it.
  const Mouth mouth{from - 1, to + 1, side.values[from - 1], side.values[to + 1]};
  if (mouth.length() <= widest) return mouth;
  // The line between the outer vertices spans no fewer rows but may slant less, and so can still
  // be short enough.
  const Mouth wider{bays.x[first], bays.x[last], side.poly.y[first], side.poly.y[last]};
  if (wider.length() <= widest) return wider;
  return {};
}

/// Draws a line of ink, not including its ends.
void close_mouth(SISITS_GLYPH& glyph, bool right_side, const Mouth& mouth) {
  const auto draw = [&](int row, int distance) {
    const int col = right_side ? glyph.width - std::max(distance, 0) - 1 : std::max(distance, 0);
    if (row < 0 || row >= glyph.height || col < 0 || col >= glyph.width) return;
    glyph.set_row_pixels(row, glyph.row_pixels(row) | uint64_t{1} << 63 >> col);
  };
  constexpr int kSixteenths = 16;
  // Steps along the longer direction so that the line has no gaps, with the other coordinate in
  // sixteenths. For 2 rows and a rise of 4 the step is 8, and from row 10 the pixels fall on rows
  // 10, 11 and 11.
  if (std::abs(mouth.angle()) >= 45) {
    const int step = kSixteenths * mouth.rows() / mouth.rise();
    // Starts at the end nearer to the side; with a negative rise that is the lower one, and the
    // negative step leads upwards.
    int row = kSixteenths * (mouth.rise() > 0 ? mouth.row0 : mouth.row1);
    const auto [nearest, farthest] = std::minmax({mouth.distance0, mouth.distance1});
    for (int distance = nearest + 1; distance < farthest; ++distance) draw((row += step) >> 4, distance);
  } else {
    const int step = kSixteenths * mouth.rise() / mouth.rows();
    int distance = kSixteenths * mouth.distance0;
    for (int row = mouth.row0 + 1; row < mouth.row1; ++row) draw(row, (distance += step) >> 4);
  }
}

}  // namespace

bool side_profile_bumps(SISITS_GLYPH& glyph, GlyphSide side, bool transposed) {
  const bool right_side = side == GlyphSide::right;
  const SIDE_PROFILE& profile = right_side ? glyph.right_profile : glyph.left_profile;
  const PolylinePeaks bays = prof_count_peaks(profile.poly_a);
  const int widest = widest_mouth(profile, transposed);
  bool closed = false;
  // Drawing changes only the bitmap, so each bay is still measured on the outline as it was before
  // the first was closed.
  for (int i = 0; i < bays.count; ++i) {
    const auto mouth = find_mouth(profile, bays.at[i], widest);
    if (!mouth) continue;
    close_mouth(glyph, right_side, *mouth);
    closed = true;
  }
  if (closed) glyph.pass_flags.set(right_side ? GlyphPass::right_notch_filled : GlyphPass::left_notch_filled);
  return closed;
}

}  // namespace tevk
