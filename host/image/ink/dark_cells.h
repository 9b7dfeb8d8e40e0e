#pragma once
#include "host/image/image.h"

namespace tevk {

/// Turns the dark cells of ruled tables over: their light text becomes ink, and their sides become rules.
void turn_dark_cells(CImage& ink);
/// The same in another ink of a page where they were turned over already.
void turn_dark_cells(CImage& other_ink, const CImage& ink);

}  // namespace tevk
