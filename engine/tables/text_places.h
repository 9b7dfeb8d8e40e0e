#pragma once
#include "engine/tables/table_draft.h"

namespace tevk {

/// Whether rules stand round groups of rows, not round each one.
bool has_rows_between_rules(const TableDraft& table);

/// Adds columns at white gaps, and a row for each line that doesn't go on with the entries above it.
void part_by_text(TableDraft& table);

}  // namespace tevk
