/*
 * Draws the zones, letters and lines of a page in a window over its image, so that the stages of
 * the search can be compared. Colours tell what a letter or line has become, and the numbers are
 * indices into the zones, the letters and the line vector.
 */
#include "engine/lines/letters/leader_view.h"

#include <string>

#include "engine/lines/letters/underline_records.h"
#include "engine/params/lines.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// Leader is tested first, so a leader that also has the underline style is drawn in cyan.
MW_COLOR pen_of(const LETTER& letter) {
  return letter.is_leader() ? pen::cyan : letter.style.has(LetterStyle::Underlined) ? pen::navy : pen::green;
}

// Marks can be combined, and the first match decides: a line marked both as underline and as
// leader appears in navy. Doubling shows just on lines with none of the three marks.
MW_COLOR pen_of(const UL_HLINE& line) {
  if (line.marks.has(LineMark::Underline)) return pen::navy;
  if (line.marks.has(LineMark::Leader)) return pen::magenta;
  if (line.marks.has(LineMark::Splitter)) return pen::orange;
  return line.doubled ? MW_COLOR(0x76, 0xBC, 0x29) : MW_COLOR(pen::blue);
}

void draw_rect(MANWIN& window, const tagRECT& rect, MW_COLOR pen, int number) {
  const auto left = static_cast<float>(rect.left), top = static_cast<float>(rect.top);
  window.pen_color(pen);
  window.rectangle(left, top, static_cast<float>(rect.right), static_cast<float>(rect.bottom));
  window.text_color(pen);
  window.text(left, top, std::to_string(number));
}

void draw_line(MANWIN& window, const UL_HLINE& line, int number) {
  const auto x = static_cast<float>(line.x1), y = static_cast<float>(line.y1);
  window.pen_color(pen_of(line));
  window.move(x, y);
  window.draw(static_cast<float>(line.x2), static_cast<float>(line.y2));
  window.text_color(pen_of(line));
  window.text(x, y, std::to_string(number));
}

}  // namespace

void show_letters_and_lines(CPage& page, const std::vector<UL_HLINE>& lines, const char* title) {
  // The image is not asked for while the view is switched off.
  CImage* image = leader_window ? page.GetImage(kOcrImage) : nullptr;
  if (!image) return;
  const auto window = MANWIN::create_over(PIXELS(image), title);
  if (!window) return;
  window->brush_color(pen::none);
  window->text_size(4);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    // A zone can have several rectangles, which then carry the same number.
    for (const tagRECT& rect : page.OCRZone(i).rects()) draw_rect(*window, rect, pen::red, i);
  }
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  for (std::size_t i = 0; i < letters.size(); ++i) {
    draw_rect(*window, to_rect(letters[i].box()), pen_of(letters[i]), static_cast<int>(i));
  }
  // Drawn last, so that letter boxes do not cover the lines.
  for (std::size_t i = 0; i < lines.size(); ++i) draw_line(*window, lines[i], static_cast<int>(i));
  window->update();
}

}  // namespace tevk
