#pragma once
#include "engine/tables/table_draft.h"

namespace tevk {

/// Begins rows and columns at the rules, and where text stands outside of them.
void place_rules(TableDraft& table);

/// Parts rows again whose level rules were lost: they are as high as several, and hold as many lines of entries.
void add_lost_rules(TableDraft& table);

}  // namespace tevk
