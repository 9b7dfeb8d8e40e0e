#pragma once
// The order of a page's letters by zones and table cells.
#include <vector>

#include "host/page/page.h"

namespace tevk {

/// Gives each letter of a table zone its cell, and sorts the letters by zone and cell. Letters of one zone and cell
/// keep their order.
void SortLettersByCells(CPage& page);

/// Marks the last letters of cells, zones and page anew. Each of them ends a line as well.
void SetMakeUpEOFFlags(CPage& page);

/// The boxes of the words, in the order of the letters.
std::vector<I2BOX> DecompCreateWordRects(const CLetterCont& letters);

}  // namespace tevk
