#pragma once
#include "engine/colour/areas/colour_decomposition.h"
#include "engine/model/regions/region.h"

namespace tevk {

/// Gives the tree's regions their colours, and adds the coloured areas that have none yet.
void combine_parser_outlines(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& other_regions, ColourRegions& colours,
                             bool textual_pdf);

}  // namespace tevk
