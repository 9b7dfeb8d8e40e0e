#pragma once
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Underlines letters that have a line below them, and puts leaders in the place of rows of dots and of lines beside
/// text. `keep_partly_underlined` leaves alone words of which only some letters are underlined.
void FindLeaders(CPage& page, const DLIST<POLY_BASE>& tree, bool keep_partly_underlined);

}  // namespace tevk
