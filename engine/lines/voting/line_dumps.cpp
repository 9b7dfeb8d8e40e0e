/*
 * Shows lines to a developer, either as a numbered drawing with log entries or as XML.
 * show_page_lines uses the same index for a line in the window and in the log, so the two can be
 * matched. save_lines_xml sorts its own copy of the lines, so the caller's order stays.
 */
#include "engine/lines/voting/line_dumps.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/debug/dump_text.h"
#include "engine/params/lines.h"
#include "host/base/file_bytes.h"
#include "host/base/log.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLabelSize = 4;

/// Numbers of the colours in which lines are shown.
int pen_of(const RLINE& line) {
  // Flags outrank the style, and Mark outranks Top and Bottom.
  if (line.flags.has(PageLineFlag::Mark)) return 5;
  if (line.flags.has(PageLineFlag::Top)) return 17;
  if (line.flags.has(PageLineFlag::Bottom)) return 19;
  constexpr int by_style[] = {9, 3, 7, 6, 8, 2};
  // Styles past the end of the table share its last pen.
  return by_style[std::min(static_cast<int>(line.style), 5)];
}

void draw_line(MANWIN& window, const RLINE& line, int index) {
  const float x = static_cast<float>(line.x1), y = static_cast<float>(line.y1);
  window.pen_color(pen_of(line));
  window.text_color(pen_of(line));
  window.move(x, y);
  window.draw(static_cast<float>(line.x2), static_cast<float>(line.y2));
  window.text(x, y, std::to_string(index));
}

std::string describe(const RLINE& line, int index) {
  std::string text;
  append_text(text, "Line(%d): %d,%d - %d,%d, %s, %s, w: %d", index, line.x1, line.y1, line.x2, line.y2,
              line_style_name(line.style), line_kind_name(line.kind), line.width);
  // The colour is told only when its top byte is 0: 0x00FF0000 is told, 0xFF000000 isn't.
  if (line.colour >> 24 == 0) text += ", color:" + color_to_text(line.colour);
  return text;
}

/// Vertical lines from left to right, then horizontal ones from top to bottom.
auto place_of(const RLINE& line) {
  // A line as wide as it is high counts as vertical. As false sorts before true, vertical lines
  // come first.
  const bool horizontal = line.y2 - line.y1 < line.x2 - line.x1;
  return std::tuple(horizontal, horizontal ? line.y1 : line.x1);
}

}  // namespace

void show_page_lines(const CPage& page, const char* caption) {
  CImage* image = page.GetImage(kBilevelImage);
  // Without the switch or the image nothing is logged either.
  if (!postprocess_display_linevoting || !image) return;
  const auto window =
      MANWIN::create_window(caption, {0, 0, static_cast<float>(image->x_size()), static_cast<float>(image->y_size())});
  // A missing window only drops the drawing; the log is written all the same.
  if (window) {
    window->image(0, 0, PIXELS(image));
    window->text_size(kLabelSize);
  }
  log_text(LogModule::engine, 6, "show_page_lines", __LINE__, "Lines - %s", caption);
  for (int i = 0; i < page.LineCount(); ++i) {
    if (window) draw_line(*window, page.Line(i), i);
    log_text(LogModule::engine, 6, "show_page_lines", __LINE__, "%s", describe(page.Line(i), i).c_str());
  }
  if (window) window->update();
}

void save_lines_xml(const std::string& path, std::vector<RLINE> lines) {
  // The sort is stable, so lines at the same place keep the order they came in.
  std::ranges::stable_sort(lines, {}, place_of);

  std::string text = "<?xml version=\"1.0\"?>\n<page>\n";
  for (const RLINE& line : lines) {
    append_text(text, "  <rulerline l=\"%d\" t=\"%d\" r=\"%d\" b=\"%d\" style=\"%s\" width=\"%d\" color=\"%d\" />\n",
                line.x1, line.y1, line.x2, line.y2, told_style(line.style, "simple"), line.width,
                static_cast<int32_t>(line.colour));
  }
  write_text(path, text + "</page>\n");
}

}  // namespace tevk
