#pragma once
#include <vector>

#include "engine/tables/parse_table.h"
#include "host/page/page.h"

namespace tevk {

/// Gives tables zones of their own, which take their letters from others. Of tables that overlap, the one with more
/// entries stays, and one that was there before.
void insert_tables(CPage& page, std::vector<FoundTable> tables, const Slant& slant);

}  // namespace tevk
