/*
 * Turns the rule lines held by the regions of a tree into page lines. Each clump gives its ends,
 * thickness, style, kind and ink colour; a solid one is then compared with the page's broken
 * rules, which can make it dashed or dotted. The boxes of horizontal clumps can be had on their
 * own, without a page.
 */
#include "engine/lines/page/tree_lines.h"

#include <algorithm>
#include <utility>

#include "host/page/page.h"

namespace tevk {
namespace {

PageLineStyle style_of(ClumpStyle style) {
  switch (style) {
    case ClumpStyle::solid:
      return PageLineStyle::Simple;
    case ClumpStyle::dashed:
      return PageLineStyle::Dashed;
    case ClumpStyle::dotted:
      return PageLineStyle::Dotted;
  }
  return PageLineStyle::None;
}

PageLineKind kind_of(ClumpKind kind) {
  switch (kind) {
    case ClumpKind::none:
      // Junk lines are dropped from the page by find_and_create_double_lines.
      return PageLineKind::Junk;
    case ClumpKind::underline:
      return PageLineKind::Underline;
    case ClumpKind::cell_row:
    case ClumpKind::cell_column:
      return PageLineKind::Frame;
    case ClumpKind::leader:
      return PageLineKind::Leader;
    default:
      // Lines of this kind can still be joined into double ones; those with another kind can't.
      return PageLineKind::Undefined;
  }
}

/// The colour of the ink that the line was found in; black when none is known.
Colour colour_of(const CLUMP& line, const Palette* palette) {
  constexpr int kColours = 256;
  const POLY_BASE* ink = line.members.front();
  const int index = ink ? ink->get_color() : kColours;
  // An index of 256 stands for no colour, and is tested first so that it never reaches the
  // palette.
  if (index == kColours) return kBlack;
  // Without a palette the index becomes a grey level, wrapped at 256: 300 gives 44.
  if (!palette) return make_colour(index % kColours, index % kColours, index % kColours);
  if (index > kColours) return kUndefinedColour;
  // Entries take three bytes each, so colour 2 starts at byte 6.
  const uint8_t* entry = palette->data() + 3 * index;
  return make_colour(entry[0], entry[1], entry[2]);
}

RLINE to_page_line(const CLUMP& line, const Palette* palette) {
  RLINE result;
  result.x1 = static_cast<int>(line.end_a.x);
  result.y1 = static_cast<int>(line.end_a.y);
  result.x2 = static_cast<int>(line.end_b.x);
  result.y2 = static_cast<int>(line.end_b.y);
  // Adding a half rounds to the nearest pixel: 2.6 becomes 3. The sign of the thickness is
  // dropped.
  result.width = static_cast<uint16_t>(std::abs(line.thickness) + 0.5f);
  result.style = style_of(line.style);
  result.kind = kind_of(line.kind);
  result.colour = colour_of(line, palette);
  // A line with equal extents counts as vertical.
  result.flags = is_horizontal(line) ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
  return result;
}

/// That of the broken rules which lie under most of a solid line.
PageLineStyle printed_style(const RLINE& line, const CPage& page) {
  constexpr int kBeside = 3;  // pixels
  const tagRECT box{std::min(line.x1, line.x2), std::min(line.y1, line.y2), std::max(line.x1, line.x2),
                    std::max(line.y1, line.y2)};
  int dotted = 0, dashed = 0;  // pixels along the line
  for (const BrokenRule& rule : page.broken_rules()) {
    // Overlaps of the boxes; a negative one is the gap between them. A rule from 0 to 100 and a
    // line from 20 to 200 share 80.
    int along = std::min(rule.box.right, box.right) - std::max(rule.box.left, box.left);
    int across = std::min(rule.box.bottom, box.bottom) - std::max(rule.box.top, box.top);
    if (rule.is_vertical) std::swap(along, across);
    // A rule must run the same way as the line and lie at most 3 pixels beside it.
    if (rule.is_vertical != line.is_vertical() || across < -kBeside) continue;
    (rule.is_dashed ? dashed : dotted) += std::max(along, 0);
  }
  if (2 * std::max(dashed, dotted) < std::max(box.width(), box.height())) return PageLineStyle::Simple;
  return dashed >= dotted ? PageLineStyle::Dashed : PageLineStyle::Dotted;
}

}  // namespace

std::vector<RLINE> lines_of_tree(const DLIST<POLY_BASE>& tree, const CPage& page, const Palette* palette) {
  // The page may have no palette either; colour_of then answers greys.
  if (!palette) palette = page.GetColourPalette();
  std::vector<RLINE> lines;
  for_rule_lines(tree, [&](const CLUMP& clump) {
    RLINE& line = lines.emplace_back(to_page_line(clump, palette));
    // Only solid lines are looked up; dashed and dotted clumps keep their style.
    if (line.style == PageLineStyle::Simple) line.style = printed_style(line, page);
  });
  return lines;
}

std::vector<tagRECT> collect_hor_line_rects(const DLIST<POLY_BASE>& tree) {
  std::vector<tagRECT> rects;
  for_rule_lines(tree, [&rects](const CLUMP& line) {
    if (is_horizontal(line)) rects.push_back(to_rect(line.box));
  });
  return rects;
}

}  // namespace tevk
