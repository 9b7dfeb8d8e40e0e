/*
 * Draws the results and the intermediate steps of the line separation into debug windows.
 * `show_separated_lines` shows the finished lines and cells, each behind its own switch, while the
 * other functions show outlines, edges and cut pieces. They share one pattern: open a window, give
 * up quietly if there is none, draw, and call `update` at the end. Nothing here changes the tree.
 */
#include "engine/lines/line_views.h"

#include <sstream>

#include "engine/debug/channel.h"
#include "engine/lines/line_records.h"
#include "engine/model/cuts/outline_segment.h"
#include "engine/model/cuts/segment_views.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/params/lines.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kCellPen = pen::red;
constexpr MW_COLOR kLineColour{230, 180, 0};

// Calls `draw` for the regions in the subtree and skips nodes of other kinds, for which
// `as_region` gives null.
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
  // Lines cut from the nodes of this list belong to the region around them, which lies outside the
  // subtrees walked below, so it is drawn separately. The list must not be empty;
  // `show_separated_lines` sees to that.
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

// Keeps pointers to the nodes, not copies: later changes to the list don't show, but the nodes
// must live until they are drawn.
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
  // The line must have a partner, since both edges are read. The cast gives the two entries one
  // type, which a braced list needs in a loop.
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
  // The edges are drawn first, so that the red lines made from them lie on top.
  window->pen_color(pen::green);
  for (const SEGMENT_LINE* edge : edges) draw_edges(*edge, *window);
  window->pen_color(pen::red);
  draw_lines(lines, *window);
  window->update();
}

bool is_edge_shown(const SEGMENT_LINE& line) {
  const I2BOX& focus = debug_focus_box;
  // An empty focus box sets no limit; otherwise it is enough that one end lies inside.
  return touchline_display_lists && (focus.is_empty() || focus.contains(line.start) || focus.contains(line.end));
}

std::string identity_of(const void* record) {
  std::ostringstream address;
  // Streaming a `const void*` prints the address. It identifies a record only as long as that
  // record lives, since the memory may be used again.
  address << record;
  return address.str();
}

void show_segment_list(const std::string& label, const DLIST<LINE_SEGMENT>& runs, MANWIN* window) {
  // `own` is empty when the caller brings a window, and it then also serves as the switch between
  // the two styles: the label in the caller's window, addresses in one of our own.
  const std::unique_ptr<MANWIN> own = window ? nullptr : open_debug_image_window(label);
  if (own) window = own.get();
  if (!window || runs.empty()) return;
  window->text_size(4);
  window->text_color(pen::cyan);
  window->pen_color(pen::cyan);
  // Uses the first run as the place for the label, which the test for an empty list above makes
  // possible.
  if (!own) window->text(runs.front()->start.x, runs.front()->start.y, label);
  for (const LINE_SEGMENT* run : runs) {
    window->mark(run->start.x, run->start.y, pen::red, 1);
    window->mark(run->end.x, run->end.y, pen::gold, 1);
    window->move(run->start.x, run->start.y);
    window->draw(run->end.x, run->end.y);
    if (own) window->text(run->start.x, run->start.y, identity_of(run));
  }
  // A caller's window isn't updated here, so that the caller can draw more into it first.
  if (own) own->update();
}

void show_segment_marks(const char* caption, const SLIST<OUTLINE_SEGMENT>& pieces,
                        const SLIST<OUTLINE_SEGMENT>& opposite_pieces) {
  const auto window = open_debug_image_window(caption);
  if (!window) return;
  for (const SLIST<OUTLINE_SEGMENT>* list : {&pieces, &opposite_pieces}) {
    draw_pieces(*list, *window);
    // Starts afresh for each list; otherwise a stroke would join the end of one edge's pieces to
    // the start of the other's.
    const OUTLINE_SEGMENT* previous = nullptr;
    window->pen_color(pen::olive);
    for (const OUTLINE_SEGMENT* piece : *list) {
      // The first piece only sets the starting point. From the second on, a stroke leads from the
      // piece before, which makes the order visible.
      if (previous) window->draw(piece->point.x, piece->point.y);
      window->move(piece->point.x, piece->point.y);
      previous = piece;
    }
  }
  window->update();
}

void show_segment_outlines(const char* caption, const DLIST<SEGMENT_LINE>& lines) {
  const auto window = open_debug_image_window(caption);
  if (!window) return;
  for (const SEGMENT_LINE* line : lines) {
    draw_pieces(line->pieces, *window);
    if (line->partner) draw_pieces(line->partner->pieces, *window);
  }
  window->update();
}

void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes) {
  // `show_lines` reads the first node to find the enclosing region.
  if (nodes.empty()) return;
  if (touchline_DisplayLineconnections) show_lines(image, nodes);
  if (touchline_display_cells) show_cells(image, nodes);
}

}  // namespace tevk
