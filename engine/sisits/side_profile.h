#pragma once
// Builds the side profiles of a glyph and splits them into straight pieces.
#include "engine/sisits/glyph_types.h"

namespace tevk {

enum class GlyphSide { left, right };

void side_profile_build(SISITS_GLYPH& glyph, GlyphSide side);
void side_profiles_build(SISITS_GLYPH& glyph);
void glyph_row_ink_build(SISITS_GLYPH& glyph);
/// Both sides, the runs and the ink of all rows.
void glyph_features_build(SISITS_GLYPH& glyph);

/// Makes `poly` anew from the values and leaves the other polylines as they are.
void side_profile_segment(PROFILE& profile);
/// The same with a tolerance of its own, in 64ths of a pixel; it grows until the pieces suffice.
void profile_split_retry(PROFILE& profile, int tolerance);
/// Makes `poly_a` and `poly_b` from `poly`.
void split_bays_from_envelope(SIDE_PROFILE& profile);
/// `poly` with pieces that may be twice as far from its vertices.
POLYLINE coarse_polyline(const PROFILE& profile);
/// The length from one vertex to another; 0 when the outline between them isn't straight.
int segment_straight_angle(const PROFILE& profile, int from, int to);

/// Draws ink over narrow notches; whether there were any. On a transposed glyph they may be wider.
bool side_profile_bumps(SISITS_GLYPH& glyph, GlyphSide side, bool transposed);

}  // namespace tevk
