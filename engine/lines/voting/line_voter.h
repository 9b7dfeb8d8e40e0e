#pragma once
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Lets the lines of the tree decide which of the page's lines stay, where they lie, and which are missing.
void vote_page_lines(CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette);

}  // namespace tevk
