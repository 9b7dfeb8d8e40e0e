#pragma once
// From the text lines of a region to its words.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Moves the groups of all lines to their region's list, puts a space wherever the gaps of the line ask for one, and
/// builds the region's word graph.
void vote_spacing(const ISLIST<POLY_REGN>& regions);
/// The same with each line as one word, unless the page's known letters tell the words.
void build_words_plain(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
