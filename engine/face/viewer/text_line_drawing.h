#pragma once
// Text lines in the viewer.
#include "engine/face/viewer/view.h"

namespace tevk {

struct BK_LINE;

/// What blocking knows of a line: its groups, and what it measured of them.
void draw_text_line(View& view, const TEXT_LINE& line, const BK_LINE& blocking, const POLY_BASE* selected, int index);
/// The line's box, and how far it may reach.
void draw_line_box(View& view, const TEXT_LINE& line, bool is_vertical);
void draw_baseline(View& view, const TEXT_LINE& line, int index);

}  // namespace tevk
