#pragma once
#include "engine/tables/table_draft.h"
#include "engine/tables/table_grid.h"

namespace tevk {

/// Whether the numbers of an axis stand left of the rules, or these run through words.
bool is_chart_or_paper(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height);

/// Whether lines are numbered at both ends, as those of forms and transcripts.
bool has_numbered_lines(const std::vector<TextRow>& rows);

int count_filled_cells(const TableDraft& table, const TableGrid& grid);

/// Whether a grid and its text are a table: no box round text, drawing, chart, list of contents or text in columns. A
/// false table costs a reader more than a lost one.
bool is_table(const TableDraft& table, const TableGrid& grid);

}  // namespace tevk
