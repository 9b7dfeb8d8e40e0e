#pragma once
// Changes to the region tree.
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_BASE;
class POLY_REGN;
struct PageRegions;

/// Dissolves the regions below a node that nothing is decided of; their groups go to the list, the rest to the node.
void flatten_undecided_regions(POLY_BASE& node, DLIST<CHAR_GROUP>& groups);

/// Gathers the text regions below a table into one.
void merge_table_text_regions(POLY_REGN& table);

/// Moves the text regions below a region to another one.
void lift_text_regions(POLY_REGN& region, POLY_REGN& target);

/// Takes out the frames and tables that reach from side to side of a node, or from top to bottom if the first does so;
/// they come from the top left on.
DLIST<POLY_BASE> take_spanning_frames(POLY_BASE& node);

/// Makes the first node's area a picture.
void add_picture_region_for_box(const DLIST<POLY_BASE>& nodes, ISLIST<POLY_REGN>& pictures);

/// Makes graphic containers of all text regions of the trees.
void demote_text_regions(DLIST<POLY_BASE>& nodes);

/// Takes the region's cell sides that lie inside a node for lines among pictures, and marks their cells.
void mark_line_outlines_in_node(POLY_REGN& region, const POLY_BASE& node, const RegionMaps& maps);

/// Whether text groups cover enough of a graphic container without text regions.
bool has_text_share(const POLY_REGN& region);

/// Moves text regions that are too small for text to the others, as graphics.
void retype_small_text_regions(PageRegions regions, int resolution);

}  // namespace tevk
