#pragma once
// The rule lines that the regions of an outline tree hold.
#include <cmath>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/image/image.h"
#include "host/page/page_line.h"

namespace tevk {

class CPage;

inline bool is_horizontal(const CLUMP& line) {
  return std::abs(line.end_a.x - line.end_b.x) > std::abs(line.end_a.y - line.end_b.y);
}

template <class Visit>
void for_rule_lines(const DLIST<POLY_BASE>& tree, Visit visit) {
  for (const POLY_BASE* root : tree) {
    for_subtree(*root, [&visit](const POLY_BASE& node) {
      if (const POLY_REGN* region = as_region(&node)) {
        for (const CLUMP* line : region->rule_lines) visit(*line);
      }
    });
  }
}

/// The lines as a page keeps them, in the order of the tree. Without a palette their colours are those of the page's
/// colour image.
std::vector<RLINE> lines_of_tree(const DLIST<POLY_BASE>& tree, const CPage& page, const Palette* palette);

/// The boxes of the horizontal lines.
std::vector<tagRECT> collect_hor_line_rects(const DLIST<POLY_BASE>& tree);

}  // namespace tevk
