#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Separates underlines from the letters that they touch.
void remove_underlines(BlockingPage& page);

/// Marks the groups that have an underline.
void mark_underlined_lines(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
