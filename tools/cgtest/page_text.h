#pragma once
#include "host/image/debug_window.h"
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// The window's text size for which there is room where a reference without boxes has its words.
constexpr int kPageTextSize = 4;

/// Writes the words of a page into a window, where they stand.
void draw_page_text(const TEST_PAGE& page, const SpanList& words, MANWIN& window);

/// Writes one span as it looks, with the lower left end of its text at a place.
void draw_span_text(const TEST_PAGE& page, const DIFF_SPAN& span, MANWIN& window, I2COORD at);

}  // namespace tevk
