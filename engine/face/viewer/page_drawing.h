#pragma once
// The viewer's picture of a page: its image, and over it what the engine and the page hold.
#include "engine/face/viewer/view.h"

namespace tevk {

class CPage;

/// Draws the page anew. `selected` narrows regions to what holds one outline; null shows everything.
void draw_page_view(const DISPLAY_OPTIONS& options, MANWIN& window, const CPage& page, const POLY_BASE* selected,
                    MANWIN* description);

}  // namespace tevk
