#include "engine/lines/piece_nesting.h"

#include "engine/lines/outline_point.h"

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

/// Moves what lies inside an outline under it.
void adopt_enclosed(POLY_BASE& outline, DLIST<POLY_BASE>& nodes) {
  if (nodes.empty()) return;
  DLIST<POLY_BASE> enclosed;
  outline.take_enclosed(nodes, enclosed);
  outline.adopt_children(enclosed);
}

bool is_hole(const POLY_BASE& node, int sign) { return node.area * static_cast<int64_t>(sign) < 0; }

/// The innermost outline around a hole.
POLY_BASE* find_holder(const POLY_BASE& hole, int sign, const DLIST<POLY_BASE>& nodes) {
  const I2COORD point = inner_point(hole);
  POLY_BASE* holder = nullptr;
  for (POLY_BASE* node : nodes) {
    if (is_hole(*node, sign) || node->test_shape(kMarked)) continue;
    if (!node->box.contains(hole.box) || !encloses(*node, point)) continue;
    if (!holder || (holder->box.contains(node->box) && encloses(*holder, inner_point(*node)))) holder = node;
  }
  return holder;
}

/// Puts holes into the outlines around them, and outlines into the holes. `sign`: that of the area of outlines.
void rebuild_nesting(int sign, DLIST<POLY_BASE>& nodes) {
  for (POLY_BASE* node : nodes) node->set_shape(kMarked, false);
  auto next_hole = [&]() -> POLY_BASE* {
    for (POLY_BASE* node : nodes) {
      if (!node->test_shape(kMarked) && is_hole(*node, sign)) return node;
    }
    return nullptr;
  };
  while (POLY_BASE* hole = next_hole()) {
    hole->set_shape(kMarked, true);
    adopt_enclosed(*hole, nodes);
    if (POLY_BASE* holder = find_holder(*hole, sign, nodes)) {
      nodes.remove(hole);
      holder->add_child(hole);
    }
    rebuild_nesting(-sign, hole->children);
  }
}

/// First the holes of an outline take what lies in them, then it takes the rest.
void absorb_enclosed_marked(DLIST<POLY_BASE>& outlines, DLIST<POLY_BASE>& nodes) {
  for (POLY_BASE* outline : outlines) {
    if (nodes.empty()) return;
    if (!outline->test_shape(kMarked)) continue;
    absorb_enclosed_marked(outline->children, nodes);
    adopt_enclosed(*outline, nodes);
  }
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
  for (POLY_BASE* piece : cut.characters) {
    for (POLY_BASE* hole : piece->children) {
      for (POLY_BASE* dead : cut.dead) adopt_enclosed(*hole, dead->children);
    }
  }

  for (POLY_BASE* child : outline.children) child->set_shape(kMarked, false);
  for (POLY_BASE* piece : cut.characters) {
    for_subtree<POLY_BASE>(*piece, [](POLY_BASE& node) { node.set_shape(kMarked, true); });
  }
  absorb_enclosed_marked(cut.characters, outline.children);

  for (POLY_BASE* dead : cut.dead) removed.inside.splice_back(dead->children);
  keep_line_parts(cut.dead, removed.inside);
  for (const CLUMP* clump : removed.clumps) {
    for (POLY_BASE* member : clump->members) {
      DLIST<POLY_BASE> enclosed;
      member->take_enclosed(outline.children, enclosed);
      keep_line_parts(enclosed, removed.inside);
    }
  }
  removed.inside.splice_back(outline.children);
}

}  // namespace tevk
