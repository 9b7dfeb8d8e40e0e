#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Reads the words again with the letters of the page's box file in the place of what was read: how good the page could
/// be if its characters were cut and read without a fault. Writes down what was read before, which makes a box file for
/// other copies of the page, and with these letters.
void run_postcore_test(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
