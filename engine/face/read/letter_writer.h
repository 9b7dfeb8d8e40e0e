#pragma once
// From the words that were chosen to the letters that a host gets.
#include <string>

#include "host/base/list.h"
#include "host/page/page.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

/// Otherwise nothing is written for a gap between words, but at the end of a line.
bool is_read_as_space(const CHAR_GROUP& gap);

/// The zone that was made from the region, or from the table that it is a cell of; 0 when none was.
int zone_index_of_region(const POLY_REGN& region, const CPage& page);

/// Appends the text of the regions, in their order, with spaces and line ends. Words that look like noise are marked
/// so. Every letter names the zone of the page that was made from its region.
void write_page_letters(const ISLIST<POLY_REGN>& regions, const CPage& page, CLetterCont& letters);
/// The same into a letter file; false when it isn't complete.
bool write_page_lcs(const std::string& path, const ISLIST<POLY_REGN>& regions, const CPage& page);

}  // namespace tevk
