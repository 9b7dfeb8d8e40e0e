#pragma once
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_REGN;

/// Finds the marks that list items begin with and makes bullets of their letters. Answers how many there are.
int signbullets(CPage& page, const ISLIST<POLY_REGN>& text_regions);

}  // namespace tevk
