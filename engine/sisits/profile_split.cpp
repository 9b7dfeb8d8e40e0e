/*
 * Turns the values of a side profile into a polyline that stays within a tolerance of them.
 * side_profile_segment takes the tolerance from the profile's size, and profile_split_retry
 * loosens it until Splitter gets by with its limits on pieces and depth. Splitter cuts the chain
 * recursively at the points farthest outside a band and appends the pieces from left to right.
 * coarse_polyline runs it again over the vertices already found, and segment_straight_angle tests
 * a stretch of the finished polyline against a similar band.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/sisits/shape_measures.h"
#include "engine/sisits/side_profile.h"

namespace tevk {
namespace {

/// The width of the band around a piece, in 256ths of a pixel along the side.
int band_width(int angle, int tolerance) { return secant_of(angle) * tolerance / 128; }

int tolerance_of(const PROFILE& profile) {
  const auto [shorter, longer] = std::minmax(profile.count, profile.range);
  // The longer measure counts three times, and the 2 rounds. 30 rows with a range of 10 give (10 +
  // 90 + 2) / 4 = 25, and from that a tolerance of 81 + 64 = 145.
  const int size = (shorter + 3 * longer + 2) / 4;
  if (size < 10) return 97;
  return size >= 28 ? 5 * size : (13 * size + 2) / 4 + 64;
}

// A profile has one value per row, so the row numbers serve as its x.
const auto kRows = [] {
  Numbers<kMaxGlyphRows> rows;
  for (int row = 0; row < kMaxGlyphRows; ++row) rows.set(row, row);
  return rows;
}();

/// Splits a chain of points into pieces from which none of them is further than the tolerance.
class Splitter {
 public:
  Splitter(NumberSpan x, NumberSpan y, int tolerance, POLYLINE& line)
      : x_(x), y_(y), tolerance_(tolerance), line_(line) {}

  /// Whether the pieces sufficed.
  bool run(int points) {
    line_ = {};
    // A single point gives one vertex and no piece. Callers see to it that there is at least one
    // point.
    if (points > 1 && !split(0, points - 1)) return false;
    const int end = line_.pieces;
    line_.x.set(end, x_[points - 1]);
    line_.y.set(end, y_[points - 1]);
    // The last turn leads back to the direction of the side, as the first one in `append` starts
    // from it.
    line_.turn.set(end, -line_.angle[end - 1]);
    line_.vertices = end + 1;
    return true;
  }

 private:
  static constexpr int kMaxDepth = 16;

  bool append(int i, int j, int angle) {
    const int piece = line_.pieces;
    if (piece == kMaxPieces) return false;
    line_.x.set(piece, x_[i]);
    line_.y.set(piece, y_[i]);
    line_.dx.set(piece, x_[j] - x_[i]);
    line_.dy.set(piece, y_[j] - y_[i]);
    line_.angle.set(piece, angle);
    line_.turn.set(piece, angle - line_.angle[piece - 1]);
    ++line_.pieces;
    return true;
  }

  /// What points may lie off the line through both ends, in 256ths of a pixel.
  struct Band {
    int upper(int x) const { return std::min(middle(x) + width / 2, highest); }
    // Taking the whole width off the upper edge keeps the band exactly that wide when the width is
    // odd.
    int lower(int x) const { return std::max(middle(x) + width / 2 - width, lowest); }
    int middle(int x) const { return 256 * y0 + slope * (x - x0); }

    int x0;
    int y0;
    int slope;
    int width;
    int highest;
    int lowest;
  };

  Band band(int i, int j, int angle) const {
    const int length = x_[j] - x_[i];
    // The limits of 1 << 24 stand for none; only steep pieces get real ones, a little beyond their
    // two ends.
    Band band{x_[i],   y_[i],     div_round(256 * (y_[j] - y_[i]), length), band_width(angle, tolerance_),
              1 << 24, -(1 << 24)};
    constexpr int kSteep = 61;  // degrees; here the band would reach far beyond the ends
    if (std::abs(angle) >= kSteep) {
      band.highest = 256 * std::max(y_[i], y_[j]) + 2 * tolerance_;
      band.lowest = 256 * std::min(y_[i], y_[j]) - 2 * tolerance_;
    }
    return band;
  }

  bool split(int i, int j) {
    const int angle = iatan2_deg(x_[j] - x_[i], y_[j] - y_[i]);
    // Neighbouring points have nothing between them that could lie off, so they need no further
    // depth.
    if (j - i == 1) return append(i, j, angle);
    // A failure leaves depth_ raised, which does no harm as each try has a Splitter of its own.
    if (++depth_ == kMaxDepth) return false;

    const Band allowed = band(i, j, angle);
    int start = i;
    int above = 0;  // the farthest off on each side, and where
    int below = 0;
    int highest = 0;
    int lowest = 0;
    for (int k = i + 1; k < j; ++k) {
      const int y = 256 * y_[k];
      if (y - allowed.upper(x_[k]) > above) {
        // The chain has changed sides: the part up to the extreme on the other side is split off
        // now, which keeps the pieces in order. If it leaves the band upwards at 5 and then
        // downwards at 12, i to 5 is done here, and 5 to 12 and 12 to j at the end.
        if (below < 0) {
          if (!split(start, lowest)) return false;
          start = lowest;
          below = 0;
        }
        above = y - allowed.upper(x_[k]);
        highest = k;
      } else if (y - allowed.lower(x_[k]) < below) {
        if (above > 0) {
          if (!split(start, highest)) return false;
          start = highest;
          above = 0;
        }
        below = y - allowed.lower(x_[k]);
        lowest = k;
      }
    }
    // At most one of the two is set, as each resets the other; i means that no point left the
    // band.
    const int middle = below < 0 ? lowest : above > 0 ? highest : i;
    const bool done = middle == i ? append(i, j, angle) : split(start, middle) && split(middle, j);
    --depth_;
    return done;
  }

  const NumberSpan x_;
  const NumberSpan y_;
  const int tolerance_;
  POLYLINE& line_;
  int depth_ = 0;
};

}  // namespace

void profile_split_retry(PROFILE& profile, int tolerance) {
  if (profile.count <= 0) {
    profile.poly = {};
    return;
  }
  // 97 is followed by 129 and 172. The + 1 matters for 1 and 2, where 4 / 3 of the tolerance
  // truncates to the same number.
  while (!Splitter(kRows, profile.values, tolerance, profile.poly).run(profile.count))
    tolerance = std::max(4 * tolerance / 3, tolerance + 1);
}

void side_profile_segment(PROFILE& profile) { profile_split_retry(profile, tolerance_of(profile)); }

// Its points are the vertices of the fine polyline, not the rows, and the tolerance is doubled.
POLYLINE coarse_polyline(const PROFILE& profile) {
  POLYLINE coarse;
  if (profile.poly.vertices > 0)
    Splitter(profile.poly.x, profile.poly.y, 2 * tolerance_of(profile), coarse).run(profile.poly.vertices);
  return coarse;
}

// Answers the length of the stretch when it is straight enough, otherwise 0. A single piece is
// straight by itself.
int segment_straight_angle(const PROFILE& profile, int from, int to) {
  const POLYLINE& line = profile.poly;
  const int length = line.x[to] - line.x[from];
  if (to <= from + 1) return length;
  const int slope = div_round_or_self(256 * (line.y[to] - line.y[from]), length);
  const int angle = iatan2_deg(length, line.y[to] - line.y[from]);
  const int most = band_width(angle, tolerance_of(profile));
  for (int k = from + 1; k < to; ++k) {
    const int middle = 256 * line.y[from] + slope * (line.x[k] - line.x[from]);
    // The full band width is allowed on each side here, where Splitter allows half of it.
    if (std::abs(256 * line.y[k] - middle) > most) return 0;
  }
  return length;
}

}  // namespace tevk
