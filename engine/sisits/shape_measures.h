#pragma once
// The small vocabulary that the rules are written in.
#include "engine/sisits/glyph_types.h"

namespace tevk {

// Numbers. Divisions truncate toward zero where nothing else is said.
constexpr int percent_of(int a, int b) { return b == 0 ? 0 : (100 * a + b / 2) / b; }
/// Rounded, halves away from zero; b must not be 0.
constexpr int div_round(int a, int b) { return (a >= 0 ? a + b / 2 : a - b / 2) / b; }
constexpr int div_round_or_self(int a, int b) { return b == 0 ? a : div_round(a, b); }

/// The direction from one point to another in whole degrees, -180..180; 0 for equal points.
int vector_angle(int x0, int y0, int x1, int y1);
int iatan2_deg(int dx, int dy);
/// The length of a line with that angle to a side, for each 512 that it goes along it.
int secant_of(int angle);

// Searches from one place to another, both included; -1 for none.
using NumberSpan = std::span<const int16_t>;
int prof_first_le(NumberSpan numbers, int from, int to, int level);
int prof_last_le(NumberSpan numbers, int from, int to, int level);
int prof_first_ge(NumberSpan numbers, int from, int to, int level);
int prof_last_ge(NumberSpan numbers, int from, int to, int level);
// The first, or with `_back` the last, of the smallest or largest.
int prof_argmin(NumberSpan numbers, int from, int to);
int prof_argmin_back(NumberSpan numbers, int from, int to);
int prof_argmax(NumberSpan numbers, int from, int to);
int prof_argmax_back(NumberSpan numbers, int from, int to);
// The value itself.
int prof_min(NumberSpan numbers, int from, int to);
int prof_max(NumberSpan numbers, int from, int to);

// Runs of ink.
struct GlyphWindow {
  int row0;
  int col0;
  int row1;  // included
  int col1;
};
/// In all rows. Gaps of one pixel don't count, and a single odd row is like its neighbours.
void glyph_row_crossings(SISITS_GLYPH& glyph);
CROSSING_PROFILE row_crossings_in_window(const SISITS_GLYPH& glyph, const GlyphWindow& window);
/// As they are.
CROSSING_PROFILE glyph_row_crossings_to(const SISITS_GLYPH& glyph);
/// Of `count` values from a place on, with their shares and means; the last bin takes what exceeds it.
CROSSING_PROFILE bin_distribution(NumberSpan values, int from, int count, int bins = 5);
/// The run counts from top to bottom as octal digits, each once for as long as it lasts and only when it holds for more
/// than `min_run` rows; -1 for more than five.
int direction_signature(const CROSSING_PROFILE& crossings, int min_run);

// Walks through the white of a glyph; they answer where they end. Their numbers are those of the rules.
struct GlyphPoint {
  int row = 0;
  int col = 0;
};
enum class EdgeWalk { up_right, down_right, up_left, down_left };
/// In steps across, along the ink.
GlyphPoint glyph_edge_walk(const SISITS_GLYPH& glyph, GlyphPoint from, EdgeWalk way);
enum class EdgeScan { up, right, down, left };
/// Straight on, slipping round the ink. `trace` gets the row or column after each step.
GlyphPoint glyph_edge_scan(const SISITS_GLYPH& glyph, GlyphPoint from, EdgeScan way,
                           Numbers<kMaxGlyphRows>* trace = nullptr);

/// Whether the ink of some rows widens into a foot or head, as serifs do.
struct PlateauTest {
  int from = 0;  // rows of the stem
  int to = 0;
  int foot_from = 0;  // where the foot begins; 0: it ends at `foot_to`
  int foot_to = 0;
  int mode = 1;  // 1 to 3, from tolerant to strict
};
bool profile_plateau_test(const SISITS_GLYPH& glyph, const PlateauTest& test);

}  // namespace tevk
