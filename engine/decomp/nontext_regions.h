#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
struct DecompositionRun;

/// Makes picture and graphic regions of the map's cells that aren't text.
void extract_map_regions(const DecompositionRun& run, POLY_REGN& region, DLIST<CHAR_GROUP>& groups,
                         const RegionMaps& maps);

/// Fills the list with a graphic region for each stretch of cells that aren't text, without lines in them. Their pixels
/// count from the map's corner.
void copy_map_to_regions(const CellMap& classes, DLIST<POLY_REGN>& regions);

/// Makes graphic containers of the boxes and tables of a textual PDF page that hold hardly any text.
void pdf_nontext_cleanup(POLY_REGN& region, const RegionMaps& maps);

}  // namespace tevk
