/*
 * Sets the flags that tell text from lines on outlines, and draws rule lines into an image. The
 * markers go through whole trees and pass over nodes that aren't chains. Some of them read flags
 * that others write, so the order in which they are called changes the outcome.
 */
#include "engine/colour/layers/object_marks.h"

#include "engine/model/outlines/clump.h"
#include "engine/model/outlines/outline_ink.h"

namespace tevk {
namespace {

template <class Mark>
void for_outlines(const DLIST<POLY_BASE>& tree, const Mark& mark) {
  for (POLY_BASE* top : tree) {
    for_subtree(*top, [&mark](POLY_BASE& node) {
      if (as_chain(&node)) mark(node);
    });
  }
}

}  // namespace

void set_line_mark_recursive(const DLIST<POLY_BASE>& tree, bool is_line) {
  for_outlines(tree, [is_line](POLY_BASE& outline) { outline.set_flag(NodeFlag::line_part, is_line); });
}

void set_text_marks_recursive(const DLIST<POLY_BASE>& tree, bool is_text) {
  for_outlines(tree, [is_text](POLY_BASE& outline) {
    const bool marks_text = is_text || find_region_ancestor(&outline, TEXT_REGN);
    // Both flags are written in either case, so that exactly one is set, whatever was there
    // before.
    outline.set_flag(NodeFlag::clump, marks_text);
    outline.set_flag(NodeFlag::line_part, !marks_text);
  });
}

void mark_plain_outlines(const DLIST<POLY_BASE>& tree) {
  for_outlines(tree, [](POLY_BASE& outline) {
    if (!outline.test_flag(NodeFlag::line_part)) outline.set_flag(NodeFlag::clump, true);
  });
}

void mark_line_parts_in_groups(const DLIST<POLY_BASE>& tree) {
  for_outlines(tree, [](POLY_BASE& outline) {
    // The parent must be a chain itself; outlines directly below other kinds of nodes keep their
    // flags.
    if (as_chain(outline.parent) && !outline.test_flag(NodeFlag::clump)) outline.set_flag(NodeFlag::line_part, true);
  });
}

void mark_text_outline_flags(const DLIST<POLY_BASE>& tree) {
  for_outlines(tree, [](POLY_BASE& outline) {
    // Both flags are read before `line_part` is overwritten. An outline with neither becomes a
    // line and keeps its `drawn` flag as it was.
    const bool is_text = outline.test_flag(NodeFlag::clump), is_line = outline.test_flag(NodeFlag::line_part);
    outline.set_flag(NodeFlag::line_part, !is_text && !is_line);
    if (is_text || is_line) outline.set_flag(NodeFlag::drawn, !is_text);
  });
}

void render_region_line_outlines(const ISLIST<POLY_REGN>& regions, CImage& ink) {
  for (const POLY_REGN* region : regions) {
    for (const CLUMP* line : region->rule_lines) {
      for (const POLY_BASE* node : line->members) {
        if (const POLY_STEP* chain = as_chain(node)) add_ink_of_chain(*chain, chain->box.top_left(), ink);
      }
    }
  }
}

}  // namespace tevk
