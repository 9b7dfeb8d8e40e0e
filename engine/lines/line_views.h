#pragma once
#include <initializer_list>
#include <string>
#include <vector>

#include "host/base/list.h"

namespace tevk {

class CLUMP;
class MANWIN;
class OUTLINE_SEGMENT;
class PIXELS;
class POLY_BASE;
struct LINE_SEGMENT;
struct SEGMENT_LINE;

/// Shows the rule lines and the cells of a list of nodes over the page, as far as that is switched on.
void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes);

/// Outlines to be drawn, all below them too, each level with the next pen.
struct ShownOutlines {
  ShownOutlines(const DLIST<POLY_BASE>& list, int first_pen, int step = 0);
  ShownOutlines(const POLY_BASE& node, int first_pen, int step = 0) : nodes{&node}, pen(first_pen), pen_step(step) {}

  std::vector<const POLY_BASE*> nodes;
  int pen;
  int pen_step;
};
/// A picture of its own over the page.
void show_outlines(const PIXELS& image, const char* caption, std::initializer_list<ShownOutlines> outlines);
/// The runs of a line's two edges.
void draw_edges(const SEGMENT_LINE& line, MANWIN& window);
/// Rule lines, with the runs of the edges that they were made of.
void show_rule_lines(const PIXELS& image, const char* caption, const DLIST<SEGMENT_LINE>& edges,
                     const DLIST<CLUMP>& lines);

/// Whether the search for edges shows this one: `touchline_display_lists` asks for it, and one of its ends is in focus.
bool is_edge_shown(const SEGMENT_LINE& line);
/// The address of a run or a line: by it, one can be followed from window to window.
std::string identity_of(const void* record);
/// Runs, each with its address, in a window or in one of their own.
void show_segment_list(const std::string& label, const DLIST<LINE_SEGMENT>& runs, MANWIN* window = nullptr);
/// The pieces of outlines that were cut along a rule's two edges, and the order they stand in.
void show_segment_marks(const char* caption, const SLIST<OUTLINE_SEGMENT>& pieces,
                        const SLIST<OUTLINE_SEGMENT>& opposite_pieces);
/// The pieces of several rules.
void show_segment_outlines(const char* caption, const DLIST<SEGMENT_LINE>& lines);

}  // namespace tevk
