#pragma once
#include "engine/blocking/blocking_page.h"

namespace tevk {

enum class PageLayout { upright, landscape };
/// Builds and measures the text lines. `find_orientation` first asks how the page lies; on a landscape page it goes no
/// further.
PageLayout run_blocking(BlockingPage& page, bool find_orientation = false);
/// Gives the regions their outlines and clears away what is left of noise.
void make_polygons(BlockingPage& page);

}  // namespace tevk
