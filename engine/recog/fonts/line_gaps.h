#pragma once
// Text lines that are set wider or narrower than the rest of the page. Each function takes what the fonts' histograms
// gathered from one line, and clears them for the next.
#include "engine/model/fonts/font_record.h"
#include "host/base/parameter.h"

namespace tevk {

class TEXT_LINE;

/// 0: only usual gaps tell the space between words; 1: in justified text wider ones too; 2: so does the best split of a
/// line's gaps into narrow and wide ones.
inline INT_THRESHOLD fontmgr_word_gap_mode{1};

/// Adds how far the line's word gaps differ among themselves.
void accumulate_line_word_gap_spread(TEXT_LINE& line);
void note_line_letter_gap_shift(TEXT_LINE& line);
void note_line_word_gap_shift(TEXT_LINE& line);

}  // namespace tevk
