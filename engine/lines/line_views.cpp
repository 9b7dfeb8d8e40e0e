#include "engine/lines/line_views.h"

#include "engine/lines/line_records.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/params/lines.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kCellPen = pen::red;
constexpr MW_COLOR kLineColour{230, 180, 0};

template <class Draw>
void for_regions(const POLY_BASE& node, Draw draw) {
  for_subtree(node, [&draw](const POLY_BASE& inner) {
    if (const POLY_REGN* region = as_region(&inner)) draw(*region);
  });
}

void draw_lines(const DLIST<CLUMP>& lines, MANWIN& window) {
  for (const CLUMP* line : lines) {
    window.move(line->end_a.x, line->end_a.y);
    window.draw(line->end_b.x, line->end_b.y);
  }
}

void show_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  const auto window = MANWIN::create_over(image, "connected lines");
  if (!window) return;
  window->pen_color(kLineColour);
  if (const POLY_REGN* page = as_region(nodes.front()->parent)) draw_lines(page->rule_lines, *window);
  for (const POLY_BASE* node : nodes) {
    for_regions(*node, [&window](const POLY_REGN& region) { draw_lines(region.rule_lines, *window); });
  }
  window->update();
}

void show_cells(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  const auto window = MANWIN::create_over(image, "cells");
  if (!window) return;
  for (const POLY_BASE* node : nodes) {
    for_regions(*node, [&window](const POLY_REGN& region) { draw_poly(region, window.get(), kCellPen); });
  }
  window->update();
}

}  // namespace

ShownOutlines::ShownOutlines(const DLIST<POLY_BASE>& list, int first_pen, int step) : pen(first_pen), pen_step(step) {
  for (const POLY_BASE* node : list) nodes.push_back(node);
}

void show_outlines(const PIXELS& image, const char* caption, std::initializer_list<ShownOutlines> outlines) {
  const auto window = MANWIN::create_over(image, caption);
  if (!window) return;
  for (const ShownOutlines& shown : outlines) {
    for (const POLY_BASE* node : shown.nodes) draw_poly_subtree(*node, window.get(), shown.pen, shown.pen_step);
  }
  window->update();
}

void draw_edges(const SEGMENT_LINE& line, MANWIN& window) {
  for (const SEGMENT_LINE* edge : {&line, static_cast<const SEGMENT_LINE*>(line.partner)}) {
    for (const LINE_SEGMENT* run : edge->segments) {
      window.move(run->start.x, run->start.y);
      window.draw(run->end.x, run->end.y);
    }
  }
}

void show_rule_lines(const PIXELS& image, const char* caption, const DLIST<SEGMENT_LINE>& edges,
                     const DLIST<CLUMP>& lines) {
  const auto window = MANWIN::create_over(image, caption);
  if (!window) return;
  window->pen_color(pen::green);
  for (const SEGMENT_LINE* edge : edges) draw_edges(*edge, *window);
  window->pen_color(pen::red);
  draw_lines(lines, *window);
  window->update();
}

void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  if (nodes.empty()) return;
  if (touchline_DisplayLineconnections) show_lines(image, nodes);
  if (touchline_display_cells) show_cells(image, nodes);
}

}  // namespace tevk
