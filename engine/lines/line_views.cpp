#include "engine/lines/line_views.h"

#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/params/lines.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kCellPen = pen::red;
constexpr MW_COLOR kLineColour{230, 180, 0};

std::unique_ptr<MANWIN> window_over(const PIXELS& image, const char* caption) {
  auto window = MANWIN::create_window(caption, {0, 0, image.x_size() + 1.0F, image.y_size() + 1.0F});
  if (window) window->image(0, 0, image);
  return window;
}

template <class Draw>
void for_regions(const POLY_BASE& node, Draw draw) {
  for_subtree(node, [&draw](const POLY_BASE& inner) {
    if (const POLY_REGN* region = as_region(&inner)) draw(*region);
  });
}

void draw_lines(const POLY_REGN& region, MANWIN& window) {
  for (const CLUMP* line : region.rule_lines) {
    window.move(line->end_a.x, line->end_a.y);
    window.draw(line->end_b.x, line->end_b.y);
  }
}

void show_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  const auto window = window_over(image, "connected lines");
  if (!window) return;
  window->pen_color(kLineColour);
  if (const POLY_REGN* page = as_region(nodes.front()->parent)) draw_lines(*page, *window);
  for (const POLY_BASE* node : nodes) {
    for_regions(*node, [&window](const POLY_REGN& region) { draw_lines(region, *window); });
  }
  window->update();
}

void show_cells(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  const auto window = window_over(image, "cells");
  if (!window) return;
  for (const POLY_BASE* node : nodes) {
    for_regions(*node, [&window](const POLY_REGN& region) { draw_poly(region, window.get(), kCellPen); });
  }
  window->update();
}

}  // namespace

void show_outlines(const PIXELS& image, const char* caption, std::initializer_list<ShownOutlines> outlines) {
  const auto window = window_over(image, caption);
  if (!window) return;
  for (const ShownOutlines& shown : outlines) {
    for (const POLY_BASE* node : shown.nodes) draw_poly_subtree(*node, window.get(), shown.pen, shown.pen_step);
  }
  window->update();
}

void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  if (nodes.empty()) return;
  if (touchline_DisplayLineconnections) show_lines(image, nodes);
  if (touchline_display_cells) show_cells(image, nodes);
}

}  // namespace tevk
