/*
 * Draws the words of a page in runs of characters that share a style, because the window takes one
 * font for a whole string. Each run starts where the text before it ends.
 */
#include "tools/cgtest/page_text.h"

#include "host/text/utf8.h"

namespace tevk {

void draw_span_text(const TEST_PAGE& page, const DIFF_SPAN& span, MANWIN& window, I2COORD at) {
  float x = at.x;
  for (int from = span.range.start, to = from; from < span.range.end; from = to) {
    const Flags<LetterStyle> style = page.chars[from].style;
    while (to < span.range.end && page.chars[to].style == style) ++to;
    const std::string text = utf8_from_utf16(copy_span_codes(page, from, to));
    window.text_font(
        {style.has(LetterStyle::Bold), style.has(LetterStyle::Italic), style.has(LetterStyle::Underlined)});
    window.text(x, at.y, text);
    // The scale is divided out to bring the text's width to the units that x started in.
    x += static_cast<float>(MANWIN::text_width(kPageTextSize, text)) / window.scale();
  }
  window.text_font({});
}

void draw_page_text(const TEST_PAGE& page, const SpanList& words, MANWIN& window) {
  window.brush_color(pen::none);
  window.text_color(pen::black);
  window.text_size(kPageTextSize);
  for (const DIFF_SPAN& word : words) draw_span_text(page, word, window, {word.box.left, word.box.bottom});
  window.update();
}

}  // namespace tevk
