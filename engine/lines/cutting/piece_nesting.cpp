#include "engine/lines/cutting/piece_nesting.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <vector>

#include "engine/lines/cutting/node_index.h"
#include "engine/lines/cutting/outline_point.h"

namespace tevk {
namespace {

/// Whether a point lies inside an outline, not on it.
bool encloses(const POLY_BASE& outline, I2COORD point) {
  const int winding = outline.test_point(point);
  return winding != 0 && winding != kOnOutline;
}

I2COORD inner_point(const POLY_BASE& node) {
  const POLY_STEP* chain = as_chain(&node);
  return chain ? outline_mid_height_point(*chain) : node.box.centre();
}

bool is_hole(const POLY_BASE& node, int sign) { return node.area * static_cast<int64_t>(sign) < 0; }

int64_t box_area(const POLY_BASE* node) { return node->box.area(); }

/// Gives each hole to the innermost outline around it.
void place_holes(const std::vector<POLY_BASE*>& holes, int sign, DLIST<POLY_BASE>& nodes) {
  struct Hole {
    I2COORD point;  // inside it
    POLY_BASE* node;
  };
  std::vector<Hole> loose;
  for (POLY_BASE* hole : holes) loose.push_back({inner_point(*hole), hole});
  std::ranges::stable_sort(loose, {}, [](const Hole& hole) { return hole.point.y; });
  std::vector<POLY_BASE*> outlines;
  for (POLY_BASE* node : nodes) {
    if (!is_hole(*node, sign)) outlines.push_back(node);
  }
  std::ranges::stable_sort(outlines, {}, box_area);

  for (POLY_BASE* outline : outlines) {
    const I2BOX box = outline->box;
    auto hole = std::ranges::lower_bound(loose, box.top, {}, [](const Hole& one) { return one.point.y; });
    for (; hole != loose.end() && hole->point.y <= box.bottom; ++hole) {
      if (!hole->node || !box.contains(hole->node->box) || !encloses(*outline, hole->point)) continue;
      nodes.remove(hole->node);
      outline->add_child(hole->node);
      hole->node = nullptr;
    }
  }
}

/// Puts holes into the outlines around them, and outlines into the holes. `sign`: that of the area of outlines.
void rebuild_nesting(int sign, DLIST<POLY_BASE>& nodes) {
  std::vector<POLY_BASE*> holes;
  for (POLY_BASE* node : nodes) {
    if (is_hole(*node, sign)) holes.push_back(node);
  }
  if (holes.empty()) return;
  // The largest first: what lies in one of its holes is sorted with the rest of its content.
  std::ranges::stable_sort(holes, std::ranges::greater(), box_area);
  NodeIndex index({&nodes});
  const POLY_BASE* parent = holes.front()->parent;
  std::vector<POLY_BASE*> outermost;
  for (POLY_BASE* hole : holes) {
    if (hole->parent != parent) continue;
    index.give_enclosed(*hole);
    outermost.push_back(hole);
  }
  place_holes(outermost, sign, nodes);
  for (POLY_BASE* hole : outermost) rebuild_nesting(-sign, hole->children);
}

/// First the holes of an outline take what lies in them, then it takes the rest.
void absorb_enclosed(const DLIST<POLY_BASE>& outlines, NodeIndex& nodes) {
  std::vector<POLY_BASE*> holders;
  for (POLY_BASE* outline : outlines) {
    for_subtree<POLY_BASE>(*outline, [&holders](POLY_BASE& node) { holders.push_back(&node); });
  }
  for (POLY_BASE* holder : std::views::reverse(holders)) nodes.give_enclosed(*holder);
}

/// Takes parts of lines out of a list with all below it, and deletes the rest.
void keep_line_parts(DLIST<POLY_BASE>& nodes, DLIST<POLY_BASE>& out) {
  while (POLY_BASE* node = nodes.pop_front()) {
    if (node->test_flag(NodeFlag::line_part)) {
      out.append_at_end(node);
    } else {
      nodes.splice_front(node->children);
      delete_poly(node);
    }
  }
}

}  // namespace

void nest_pieces(POLY_STEP& outline, CutOutlines& cut, RemovedLines& removed) {
  rebuild_nesting(outline.area >= 0 ? 1 : -1, cut.characters);
  std::vector<DLIST<POLY_BASE>*> dead_content;
  for (POLY_BASE* dead : cut.dead) dead_content.push_back(&dead->children);
  NodeIndex loose(dead_content);
  for (POLY_BASE* piece : cut.characters) {
    for (POLY_BASE* hole : piece->children) loose.give_enclosed(*hole);
  }
  NodeIndex content({&outline.children});
  absorb_enclosed(cut.characters, content);

  for (POLY_BASE* dead : cut.dead) removed.inside.splice_back(dead->children);
  keep_line_parts(cut.dead, removed.inside);
  for (const CLUMP* clump : removed.clumps) {
    for (POLY_BASE* member : clump->members) {
      DLIST<POLY_BASE> enclosed;
      content.take_enclosed(*member, enclosed);
      keep_line_parts(enclosed, removed.inside);
    }
  }
  removed.inside.splice_back(outline.children);
}

}  // namespace tevk
