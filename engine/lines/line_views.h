#pragma once
#include <initializer_list>

#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Shows the rule lines and the cells of a list of nodes over the page, as far as that is switched on.
void show_separated_lines(const PIXELS& image, const DLIST<POLY_BASE>& nodes);

/// Outlines to be drawn, all below them too, each level with the next pen.
struct ShownOutlines {
  const DLIST<POLY_BASE>& nodes;
  int pen;
  int pen_step = 0;
};
/// A picture of its own over the page.
void show_outlines(const PIXELS& image, const char* caption, std::initializer_list<ShownOutlines> outlines);

}  // namespace tevk
