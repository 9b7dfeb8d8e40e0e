#pragma once
// The marks by which outlines come into the mask of a page: `clump` for text, `line_part` for lines and drawings.
#include "engine/model/outlines/outline_node.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {

void set_line_mark_recursive(const DLIST<POLY_BASE>& tree, bool is_line);
/// Marks all as text, or all but what lies in text regions as lines.
void set_text_marks_recursive(const DLIST<POLY_BASE>& tree, bool is_text);
/// Marks as text whatever is no line.
void mark_plain_outlines(const DLIST<POLY_BASE>& tree);
/// Marks as lines what lies in other outlines and is no text.
void mark_line_parts_in_groups(const DLIST<POLY_BASE>& tree);
/// Text is no longer a line, what was one becomes a drawing, and all else becomes a line.
void mark_text_outline_flags(const DLIST<POLY_BASE>& tree);

/// Adds the ink of the regions' rule lines.
void render_region_line_outlines(const ISLIST<POLY_REGN>& regions, CImage& ink);

}  // namespace tevk
