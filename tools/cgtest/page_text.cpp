#include "tools/cgtest/page_text.h"

#include "host/text/utf8.h"

namespace tevk {

void draw_span_text(const TEST_PAGE& page, const DIFF_SPAN& span, MANWIN& window, I2COORD at) {
  window.text(at.x, at.y, utf8_from_utf16(copy_span_codes(page, span.range.start, span.range.end)));
}

void draw_page_text(const TEST_PAGE& page, const SpanList& words, MANWIN& window) {
  window.brush_color(pen::none);
  window.text_color(pen::black);
  window.text_size(kPageTextSize);
  for (const DIFF_SPAN& word : words) draw_span_text(page, word, window, {word.box.left, word.box.bottom});
  window.update();
}

}  // namespace tevk
