#pragma once
// The page's zones as regions of the outline tree.
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class CPage;
class PIXELS;
class POLY_BASE;
class POLY_REGN;
class CZone;

/// Filling methods of zones that others read: what they have found, and what the user left to them.
constexpr int kFoundByOthers = 3, kLeftToOthers = 4;

/// Moves letters out of the outlines around them, as those of frames and dark areas are. A light letter is a hole
/// there.
void free_letters(POLY_BASE& ink, const CPage& page);
/// The region of a table that was found already, or a new one; null when it has no place in the tree.
POLY_REGN* table_zone_region(DLIST<POLY_BASE>& tree, const CZone& zone);
/// A region for each zone, with the ink outlines that stand in it as groups.
void add_zone_regions(DLIST<POLY_BASE>& tree, POLY_BASE& ink, CPage& page, const PIXELS& image);
/// Finds out which groups stand in lines of text.
void classify_region_groups(DLIST<POLY_BASE>& tree, CLASSIFIER_SLOT* slot, const PIXELS& image);

}  // namespace tevk
