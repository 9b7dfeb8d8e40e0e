#pragma once
#include "engine/colour/areas/colour_decomposition.h"
#include "engine/model/outlines/outline_node.h"

namespace tevk {

/// Puts the coloured boxes of a PDF page into the tree, round the regions that lie in them: drawn pages have exact
/// ones.
void new_outlines_from_pdf_letters(const CPage& page, DLIST<POLY_BASE>& tree, const ColourRegions& colours);

}  // namespace tevk
