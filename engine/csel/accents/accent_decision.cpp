/*
 * Picks one accent from a set of candidates by running tests from the most specific to the most
 * general: dot, diaeresis against ring, tilde, a clear stroke, the weight of the middle, and last
 * a count of points between stroke and circumflex. The first test that answers wins, so the later
 * ones may assume that the earlier shapes were ruled out or weren't possible. Thresholds are
 * mostly multiples of the capacity of a grid cell, which makes them follow the size of the mark.
 */
#include "engine/csel/accents/accent_decision.h"

#include <algorithm>
#include <cstdlib>

#include "engine/csel/accents/accent_analysis.h"
#include "engine/csel/accents/accent_dot.h"

namespace tevk {
namespace {

// The centre may be off by a sixth of the glyph's width: in a glyph 24 wide it has to lie within 4
// columns of column 12.
bool is_centred(const AccentZone& zone) {
  return std::abs((zone.left + zone.right()) / 2 - zone.glyph_width / 2) <= zone.glyph_width / 6;
}

// Looks at three columns around the middle, kept inside the glyph; a single one without ink is
// enough.
bool has_empty_middle(const AccentZone& zone) {
  const int middle = zone.left + zone.width / 2;
  for (int x = std::max(middle - 1, 0); x <= std::min(middle + 1, zone.glyph_width - 1); ++x)
    if (zone.column_ink[x] == 0) return true;
  return false;
}

/// A hole in the middle, with ink all round it.
bool looks_hollow(const AccentMeasures& m) {
  const auto& c = m.grid;
  const int half = m.capacity / 2;
  auto has_sides = [&](int row) { return c[row][0] + c[row][1] != 0 && c[row][3] + c[row][4] != 0; };
  // The hole may lie in either of the two inner rows. If row 1 is more than half full in the
  // middle it counts as the upper rim, and the hole is sought in row 2.
  if (c[1][2] > half) return c[2][2] <= half && c[3][2] != 0 && has_sides(2);
  return c[0][2] != 0 && c[2][2] + c[3][2] != 0 && has_sides(1);
}

uint8_t diaeresis_or_ring(const AccentZone& zone, const AccentMeasures& m, bool is_dot, bool nothing_else) {
  // A mark as full as a dot shows neither hole nor gap, so only its position can tell: over the
  // centre it is a ring, off it a diaeresis.
  if (is_dot) return is_centred(zone) ? kRing : kDiaeresis;
  if (zone.split && has_empty_middle(zone)) return kDiaeresis;
  // The width must be at least 7/4 of the height, as in a mark 14 wide and 8 high.
  if (m.shape != AccentShape::one_stroke && 4 * zone.width >= 7 * zone.height) return kDiaeresis;
  // When these two are the only candidates the answer is never 0.
  return nothing_else || looks_hollow(m) ? kRing : 0;
}

bool is_tilde(const AccentZone& zone, const AccentMeasures& m) {
  const int width = zone.width;
  const int height = zone.height;
  const int full = m.capacity;
  if (width <= height + 1) return false;
  int unevenness = 0;
  for (const auto& row : m.grid) unevenness += std::abs(row[0] - row[4]) + std::abs(row[1] - row[3]);
  // How much more ink a column has in its lower half than in its upper. Less the same figure for
  // the middle, it is large on both sides of a circumflex, whose legs come down, and small for a
  // tilde.
  auto hang = [&](int column) { return m.grid[3][column] + m.grid[2][column] - m.grid[1][column] - m.grid[0][column]; };
  const int right = hang(m.right) - hang(m.middle);
  const int left = hang(m.left) - hang(m.middle);
  if (unevenness <= 3 * full && right < full && left < full) return true;
  const bool one_side_hangs = (right < 1 && left <= 2 * full) || (right <= 2 * full && left < 1);
  if (unevenness <= 4 * full && 5 * width >= 7 * height && one_side_hangs) return true;
  return width > 2 * height || (height > zone.glyph_height / 3 && 3 * width > 2 * zone.glyph_width &&
                                unevenness <= full && right <= 2 * full && left <= 2 * full);
}

/// How much the bottom speaks for a single stroke, -1 to 2.
int stroke_vote(const AccentMeasures& m) {
  if (!m.has_top_corner) return 0;
  // Ink in both bottom corners looks like two legs, and takes one vote away.
  const bool has_feet = m.right_corner > 0 && m.left_corner > 0 && m.right_corner + m.left_corner > m.capacity;
  return (m.right_drop < 0) + (m.left_drop < 0) - has_feet;
}

/// An acute or grave whose stroke is plain to see; 0 for none.
uint8_t clear_stroke(const AccentZone& zone, const AccentMeasures& m, uint8_t possible) {
  const int full = m.capacity;
  if (!zone.split && m.shape == AccentShape::one_stroke && stroke_vote(m) >= 1 && m.contrast >= 2 * full &&
      m.middle_ink > full && std::abs(m.diagonal) > full) {
    // The diagonal is positive when ink runs from upper left to lower right, as in a grave. If
    // that slant isn't among the candidates, the weaker tests below still get their turn.
    if (const uint8_t stroke = possible & (m.diagonal >= 1 ? kGrave : kAcute)) return stroke;
  }
  if (possible & kGrave && m.left_drop < 0 && -m.left_drop >= full && m.diagonal > 2 * full) return kGrave;
  if (possible & kAcute && m.right_drop < 0 && -m.right_drop >= full && m.diagonal < -2 * full) return kAcute;
  return 0;
}

uint8_t stroke_or_circumflex(const AccentZone& zone, const AccentMeasures& m, uint8_t possible) {
  // Width and height must differ by more than a sixteenth of the glyph's height to earn a point.
  // In a glyph 40 high the slack is 2, so a mark 10 wide and 6 high counts for the circumflex, as
  // 6 + 2 < 10.
  const int slack = zone.glyph_height >> 4;
  const int left = m.left_drop;
  const int right = m.right_drop;
  const int full = m.capacity;
  const int stroke =
      (zone.height - slack > zone.width) + (m.shape == AccentShape::one_stroke) + (right < 0) + (left < 0);
  int circumflex = (zone.height + slack < zone.width) + (m.shape == AccentShape::parting) +
                   (right > full && left >= 1) + (left > full && right >= 1) +
                   (left >= 1 && right >= 1 && left + right > full) + (m.left_corner + m.right_corner > full);
  // A tie goes to the circumflex only if both sides outweigh the middle at the bottom.
  if (stroke == circumflex) circumflex += left >= 1 && right >= 1;

  if (stroke < circumflex) {
    if (possible & kCircumflex) return kCircumflex;
  } else if (const uint8_t slanted = possible & (m.diagonal < 1 ? kAcute : kGrave)) {
    return slanted;
  }
  // Reached when the winning side isn't possible. A tilde, ring or breve is not proposed here, so
  // a set of just those gives 0.
  for (const uint8_t accent : {kDot, kAcute, kGrave, kCircumflex})
    if (possible & accent) return accent;
  return possible & kDiaeresis;
}

}  // namespace

uint8_t decide_accent(const AccentZone& zone, const AccentMeasures& m, uint8_t possible) {
  constexpr uint8_t round = kDiaeresis | kRing;
  // Without kDot among the candidates the dot stays at its defaults, and its is_dot can't sway the
  // choice between diaeresis and ring.
  const AccentDot dot = possible & kDot ? measure_dot(zone, possible) : AccentDot{};
  if (possible & kDot && is_dot_accent(dot, zone, m, possible)) return kDot;
  if ((possible & round) == round)
    if (const uint8_t accent = diaeresis_or_ring(zone, m, dot.is_dot, possible == round)) return accent;
  if (possible & kTilde && is_tilde(zone, m)) return kTilde;
  if (const uint8_t accent = clear_stroke(zone, m, possible)) return accent;

  const bool one_stroke = m.shape == AccentShape::one_stroke ||
                          (m.contrast > m.capacity && (m.middle_ink > m.capacity || m.contrast >= 2 * m.capacity));
  // A split zone always counts as weak in the middle, so it can give a diaeresis here but not a
  // circumflex.
  const uint8_t by_middle = possible & (m.weak_middle ? kDiaeresis : kCircumflex);
  if (by_middle && (zone.split || !one_stroke)) return by_middle;
  return stroke_or_circumflex(zone, m, possible);
}

}  // namespace tevk
