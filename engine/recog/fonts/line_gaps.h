#pragma once
// Text lines that are set wider or narrower than the rest of the page. Each function takes what the fonts' histograms
// gathered from one line, and clears them for the next.
#include "engine/model/fonts/font_record.h"

namespace tevk {

class TEXT_LINE;

/// Adds how far the line's word gaps differ among themselves.
void accumulate_line_word_gap_spread(TEXT_LINE& line);
void note_line_letter_gap_shift(TEXT_LINE& line);
void note_line_word_gap_shift(TEXT_LINE& line);

}  // namespace tevk
