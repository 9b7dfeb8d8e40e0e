#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Tells for each region how wide a character is, and how many touch or fall apart. Reports 20 to 24 percent.
void count_touching_characters(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
