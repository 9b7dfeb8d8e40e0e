#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Joins single quotation marks, brackets and commas that are a double quotation mark together, and tells opening from
/// closing marks where the host wants it. Also finds out which words are taken, and marks their choices.
void fix_quotes_stage(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
