#pragma once
// Leaders as letters of a page: a space letter that tells what stands in its place.
#include "engine/lines/letters/underline_records.h"
#include "host/page/page.h"

namespace tevk {

inline bool is_ordinary_space(const LETTER& letter) { return letter.is_space() && letter.leader == LeaderKind::None; }

/// How many marks a line stands for between two x: its dots or dashes, or letters that would fit on it.
int count_leader_marks(const UL_HLINE& line, int left, int right, int letter_width);

/// Puts a leader in place of the line before the letter at `index`, with the baseline and font size of the letter at
/// `reference`. The line is taken then.
void insert_line_leader(CPage& page, int index, int reference, const tagRECT& rect, UL_HLINE& line, int letter_width);

/// Gives a letter in a table zone the cell that holds its centre.
void set_letter_cell(CPage& page, int index);

}  // namespace tevk
