#pragma once
#include <string_view>

#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct TAGZONE_STATE;

/// Draws what was made of the tags: text in colours by turns, lists black, graphics, and containers as crosses. "T"
/// stands beside what a container holds, "U" beside what another region than the page does.
void show_tagged_records(const TAGZONE_STATE& state, std::string_view title);
/// Draws the regions of the page, each level in a colour of its own, and the lists in black.
void show_tagged_regions(const TAGZONE_STATE& state, const DLIST<POLY_BASE>& regions);

}  // namespace tevk
