/*
 * Finds long thin outlines in the traced ink of the page and keeps them as rule lines of the
 * regions around them, then sorts out what those lines are. take_rules needs the outlines from
 * trace_ink and a tree of regions to put them in. Lines that run along text become underlines, and
 * lines that belong to a drawing are dropped. The last two steps go through the rule lines of all
 * regions in the tree, whatever their source.
 */
#include "engine/pdf/parse/ink_rules.h"

#include <algorithm>

#include "engine/lines/page/tree_lines.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/list_moves.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// A width of 400 allows a height of 19 but not 20, since 400 > 20 * 20 fails.
bool is_rule(const POLY_BASE& outline) {
  constexpr int kShortest = 151, kMostSlender = 20;
  return outline.box.width() >= kShortest && outline.box.width() > kMostSlender * outline.box.height();
}

/// The deepest region that holds all of a box; null for none.
POLY_REGN* region_around(const DLIST<POLY_BASE>& tree, const I2BOX& box) {
  // Goes down one level at a time into the first node that covers the whole box, and stops where
  // no child does. That node may be an outline, so the region around it is the answer then.
  POLY_BASE* holder = nullptr;
  for (const DLIST<POLY_BASE>* nodes = &tree; nodes;) {
    const DLIST<POLY_BASE>* inner = nullptr;
    for (POLY_BASE* node : *nodes) {
      if (!node->box.contains(box) || common_area(*node, box) != box.area()) continue;
      holder = node;
      inner = &node->children;
      break;
    }
    nodes = inner;
  }
  return !holder || as_region(holder) ? as_region(holder) : enclosing_region(*holder);
}

// The same line may have been found before with slightly different edges, so one pixel of slack is
// allowed in height, and more than half of the new width must be shared: over 100 pixels for a
// width of 200.
bool is_known(const POLY_REGN& region, const I2BOX& box) {
  for (const CLUMP* rule : region.rule_lines) {
    const bool lies_there = widened(rule->box, 1).v_overlap(box) > 0;
    if (is_horizontal(*rule) && lies_there && 2 * rule->box.h_overlap(box) > box.width()) return true;
  }
  return false;
}

bool is_underline(const CLUMP& rule, const CPage& page) {
  constexpr float kLeastCover = 0.8F, kMostBeside = 0.1F;  // of the line's length
  const float left = std::min(rule.end_a.x, rule.end_b.x), right = std::max(rule.end_a.x, rule.end_b.x);
  const float middle = (rule.end_a.y + rule.end_b.y) / 2, length = right - left;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).type != WT_FLOW) continue;
    for (const tagRECT& rect : page.OCRZone(i).rects()) {
      // For a line from 100 to 300 and a rectangle from 110 to 310, before is 10 and behind is
      // -10. So 190 of 200 is covered, more than 160, and 10 is less than the 20 allowed beside
      // it.
      const float before = rect.left - left, behind = right - rect.right;
      const float covered = length - std::max(before, 0.F) - std::max(behind, 0.F);
      const bool is_level = middle >= rect.top && middle <= rect.bottom;
      if (is_level && covered > kLeastCover * length && std::max(before, behind) < kMostBeside * length) return true;
    }
  }
  return false;
}

// A rule without members has no outline to find its region by, and so it is kept. In a graphic it
// is also kept when a text region among the children covers more than nine tenths of its box.
bool is_part_of_graphic(const CLUMP& rule) {
  const POLY_BASE* const outline = rule.members.front();
  const POLY_REGN* const region = outline ? enclosing_region(*outline) : nullptr;
  if (!region || !region->is_graphic()) return false;
  return count_nodes(region->children, [&rule](const POLY_BASE& child) {
           return is_region_of(&child, TEXT_REGN) && 10 * common_area(child, rule.box) > 9 * rule.box.area();
         }) == 0;
}

}  // namespace

OwnedNodes trace_ink(const CPage& page) {
  CImage& image = *page.GetImage(kBilevelImage);
  OwnedNodes ink;
  // This puts a root the size of the image into the list first, below which the traced outlines
  // are hung.
  make_page_outline(image.x_size(), image.y_size(), ink);
  trace_block_contours(PIXELS(&image), ink, false);
  return ink;
}

void take_rules(POLY_BASE& ink, DLIST<POLY_BASE>& tree) {
  // The outline has left the ink by now, so each path must either delete it or give it to a
  // region. Rules added here count as known for the outlines that follow.
  take_matching(ink.children, is_rule, [&tree](POLY_BASE* outline) {
    POLY_REGN* const region = region_around(tree, outline->box);
    if (!region || is_known(*region, outline->box)) return delete_poly(outline);
    // Marks the outline as part of a line, which keeps it out of unite_graphic_outlines and of the
    // removal of paper.
    outline->set_flag(NodeFlag::line_part, true);
    region->add_child(outline);
    CLUMP* const rule = level_rule(outline->box);
    rule->members.append_at_end(outline);
    region->rule_lines.append_at_end(rule);
  });
}

void mark_underlines(DLIST<POLY_BASE>& tree, const CPage& page) {
  for (POLY_REGN* region : regions_of(tree)) {
    for (CLUMP* rule : region->rule_lines) {
      if (is_horizontal(*rule) && is_underline(*rule, page)) rule->kind = ClumpKind::underline;
    }
  }
}

void drop_rules_in_graphics(DLIST<POLY_BASE>& tree) {
  for (POLY_REGN* region : regions_of(tree)) {
    take_matching(region->rule_lines, is_part_of_graphic, [](CLUMP* rule) { delete rule; });
  }
}

}  // namespace tevk
