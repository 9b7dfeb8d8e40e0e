#include "tools/cgtest/page_text.h"

#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr int kTextHeight = 20;

void write_words(const TEST_PAGE& page, const DIFF_SPAN& span, MANWIN& window, int left, int bottom) {
  const std::string text = utf8_from_utf16(copy_span_codes(page, span.range.start, span.range.end));
  window.text(static_cast<float>(left), static_cast<float>(bottom), text);
}

}  // namespace

void draw_page_text(const TEST_PAGE& page, const SpanList& words, MANWIN& window) {
  constexpr int kNoFill = 21;
  window.brush_color(kNoFill);
  window.text_color(1);
  window.text_size(kPageTextSize);
  for (const DIFF_SPAN& word : words) write_words(page, word, window, word.box.left, word.box.bottom);
  window.update();
}

void draw_span_text(const TEST_PAGE& page, const DIFF_SPAN& span, MANWIN& window, SpanPlace place, int lines) {
  const I2BOX& box = place == SpanPlace::own_box ? span.box : span.matched_box;
  write_words(page, span, window, box.left, box.bottom - kTextHeight * (lines - 1));
}

}  // namespace tevk
