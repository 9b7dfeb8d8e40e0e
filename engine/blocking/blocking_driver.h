#pragma once
#include "engine/blocking/blocking_page.h"

namespace tevk {

/// From regions with groups to regions with text lines, in reading order and as polygons: the whole of blocking.
void block_page(BlockingPage& page);

enum class PageLayout { upright, landscape };
/// Builds and measures the text lines. `find_orientation` first asks how the page lies; on a landscape page it goes no
/// further.
PageLayout run_blocking(BlockingPage& page, bool find_orientation = false);
/// Gives the regions their outlines and clears away what is left of noise.
void make_polygons(BlockingPage& page);

/// Marks where the groups of all lines may be cut, and cuts those that are surely several characters.
void prechop_regions(const ISLIST<POLY_REGN>& regions, const PIXELS& image, CLASSIFIER_SLOT* slot);

/// Moves the members of the lines to their regions' groups, with a space group behind each line.
void flatten_lines_to_groups(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
