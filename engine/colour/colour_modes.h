#pragma once
// Colours that gather round common centres, as greys of a scan do.
#include "engine/colour/palette_merge.h"
#include "host/image/image.h"

namespace tevk {

/// Lets each colour of an indexed image wander to the middle of those around it, and unites colours that meet.
/// `window` is how far they look, in shares of the spread of all. Changes pixels and palette.
void unite_colour_modes(CImage& indexed, RgbPalette& palette, float window, int most_merges);

/// Whether two entries of a palette may pass for one in CIE L*u*v*.
bool luv_entries_close(const RgbPalette& palette, int i, int j);

}  // namespace tevk
