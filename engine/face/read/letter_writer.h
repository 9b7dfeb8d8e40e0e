#pragma once
// From the words that were chosen to the letters that a host gets.
#include "host/base/list.h"
#include "host/page/page.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

/// Otherwise nothing is written for a gap between words, but at the end of a line.
bool is_read_as_space(const CHAR_GROUP& gap);

/// Appends the text of the regions, in their order, with spaces and line ends. Words that look like noise are marked so.
/// Every letter names the zone of the page that was made from its region.
void write_page_letters(const ISLIST<POLY_REGN>& regions, const CPage& page, CLetterCont& letters);

}  // namespace tevk
