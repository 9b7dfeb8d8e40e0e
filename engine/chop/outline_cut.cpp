#include "engine/chop/outline_cut.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/chop/cut_geometry.h"
#include "engine/chop/line_crossings.h"
#include "engine/chop/segment_views.h"
#include "engine/model/chain_outline.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// Outlines that are cut together: the pieces, and the nodes inside them that stay whole.
struct OutlineSplit {
  SidePieces pieces;
  std::vector<POLY_BASE*> whole;
};

/// Where a node goes that stays whole.
enum class InnerNodes { beside_outline, inside_outline };

/// Puts a node on the side of the cut's middle where its box lies.
void file_whole(POLY_BASE* node, const OutlineCut& cut, CutSides& sides) {
  const I2BOX& box = node->box;
  const I2COORD end = cut.start + cut.vector;
  const int64_t x = box.left + box.right - cut.start.x - end.x;
  const int64_t y = box.top + box.bottom - cut.start.y - end.y;
  (x * cut.side.y - y * cut.side.x < 0 ? sides.right : sides.left).append_at_end(node);
}

void free_unlinked(std::unique_ptr<POLY_STEP> outline) { detach_outline_chops(outline->chop_list()); }

bool encloses_something(const POLY_STEP& outline) {
  constexpr int kOddTurning = 832, kNoArea = 881;
  if (outline.test_flag(NodeFlag::odd_turning)) {
    global_log.log_action(0, 2, nullptr, kOddTurning);
    show_invalid_outline(outline);
    return false;
  }
  if (outline.area == 0) global_log.log_action(0, 2, nullptr, kNoArea);
  return outline.area != 0;
}

/// Joins pieces to closed outlines. What follows each other along the cut belongs together.
DLIST<POLY_BASE> close_pieces(SLIST<OUTLINE_SEGMENT>& pieces) {
  DLIST<POLY_BASE> outlines;
  while (OUTLINE_SEGMENT* first = pieces.pop_front()) {
    // Each body has its end in the same list, so there is one.
    OUTLINE_SEGMENT* other = pieces.front();
    while (other->is_body == first->is_body) other = pieces.next_of(other);
    pieces.remove(other);
    std::unique_ptr<POLY_STEP> outline = connect_segments(first, other);
    if (!outline) continue;
    if (encloses_something(*outline)) {
      outlines.append_at_end(outline.release());
    } else {
      free_unlinked(std::move(outline));
    }
  }
  return outlines;
}

void relink_chops(const SLIST<OUTLINE_SEGMENT>& pieces) {
  for (const OUTLINE_SEGMENT* piece : pieces) {
    for (CHOP* chop : piece->chops) chop_relink_copies(*chop);
  }
}

// Both drop the chops whose cut doesn't lead through to its end.
void drop_broken_chops(POLY_STEP& outline) {
  outline.mark_unpaired_chops(false);
  outline.remove_flagged_chops();
}
void drop_broken_chops(const CutSides& sides) {
  const auto for_outlines = [&sides](auto visit) {
    for (const DLIST<POLY_BASE>* side : {&sides.left, &sides.right}) {
      for (POLY_BASE* node : *side) {
        if (POLY_STEP* outline = as_chain(node)) visit(*outline);
      }
    }
  };
  for_outlines([](POLY_STEP& outline) { outline.mark_unpaired_chops(false); });
  for_outlines([](POLY_STEP& outline) { outline.remove_flagged_chops(); });
}

/// The first outline that a node lies in, null when there is none.
POLY_BASE* outline_around(const POLY_BASE& node, const DLIST<POLY_BASE>& outlines) {
  const POLY_STEP* chain = as_chain(&node);
  if (!chain) return nullptr;
  for (POLY_BASE* outline : outlines) {
    if (chain->is_inside(*as_chain(outline))) return outline;
  }
  return nullptr;
}

/// What the cut leaves of an outline, on its way to the sides that were asked for.
class Reconnection {
 public:
  Reconnection(const OutlineCut& cut, CutSides& sides) : cut_(cut), sides_(sides) {}

  /// When there are pieces on one side only, the outline goes there as it was.
  void run(std::unique_ptr<POLY_STEP> outline, OutlineSplit& split, InnerNodes inner) {
    relink_chops(split.pieces.left);
    relink_chops(split.pieces.right);
    left_ = close_pieces(split.pieces.left);
    right_ = close_pieces(split.pieces.right);
    if (left_.empty() || right_.empty()) {
      DLIST<POLY_BASE>& side = left_.empty() ? sides_.right : sides_.left;
      free_closed();
      outline->clear_chop_links();
      side.append_at_end(outline.release());
    } else {
      for (POLY_BASE* node : split.whole) place_whole(node, inner);
      sides_.left.splice_back(left_);
      sides_.right.splice_back(right_);
    }
    // While the old outline still holds the chops that some lead to.
    drop_broken_chops(sides_);
  }

 private:
  void free_closed() {
    for (DLIST<POLY_BASE>* closed : {&left_, &right_}) {
      while (POLY_BASE* node = closed->pop_front()) free_unlinked(std::unique_ptr<POLY_STEP>(as_chain(node)));
    }
  }

  /// A node stays with the outline around it, also where a cut ends in the ink and its line would part them.
  void place_whole(POLY_BASE* node, InnerNodes inner) {
    node->parent->children.remove(node);
    node->set_parent(nullptr);
    POLY_BASE* left = outline_around(*node, left_);
    POLY_BASE* around = left ? left : outline_around(*node, right_);
    if (!around) {
      file_whole(node, cut_, sides_);
    } else if (inner == InnerNodes::inside_outline) {
      around->add_child(node);
    } else {
      (left ? sides_.left : sides_.right).append_at_end(node);
    }
  }

  const OutlineCut& cut_;
  CutSides& sides_;
  DLIST<POLY_BASE> left_;
  DLIST<POLY_BASE> right_;
};

/// Makes the pieces between the chops of each outline; the chain is in the order of outlines and steps.
void split_between_chops(const DLIST<CHOP>& chain, bool cuts_hole, SidePieces& pieces) {
  const auto place_of = [](const CHOP& chop) {
    return OutlineBreak{chop.step, chop.point, static_cast<float>(chop.value)};
  };
  const CHOP* first = chain.front();  // of the outline
  for (const CHOP* chop = first; chop;) {
    const CHOP* next = chain.next_of(chop);
    const bool is_last = !next || next->outline != chop->outline;
    SLIST<OUTLINE_SEGMENT>& side = (chop->side > 0) == cuts_hole ? pieces.right : pieces.left;
    add_outline_segment_pair(*chop->outline, place_of(*chop), place_of(is_last ? *first : *next), side, side);
    if (is_last) first = next;
    chop = next;
  }
}

}  // namespace

void cut_outline_along_line(std::unique_ptr<POLY_STEP> outline, const OutlineCut& cut, CutSides& sides) {
  drop_broken_chops(*outline);
  OutlineSplit split;
  if (!split_outline_along_line(*outline, cut, split.pieces)) return file_whole(outline.release(), cut, sides);
  std::vector<POLY_BASE*> open;
  // The last one is next.
  const auto open_children = [&open](const POLY_BASE& node) {
    const auto known = static_cast<std::ptrdiff_t>(open.size());
    for (POLY_BASE* child : node.children) open.push_back(child);
    std::reverse(open.begin() + known, open.end());
  };
  open_children(*outline);
  while (!open.empty()) {
    POLY_BASE* node = open.back();
    open.pop_back();
    POLY_STEP* chain = as_chain(node);
    if (chain && split_outline_along_line(*chain, cut, split.pieces)) {
      open_children(*chain);
    } else {
      split.whole.push_back(node);
    }
  }
  Reconnection(cut, sides).run(std::move(outline), split, InnerNodes::beside_outline);
}

bool cut_outline_at_chops(std::unique_ptr<POLY_STEP> outline, DLIST<CHOP>& chain, I2COORD side, CutSides& sides) {
  if (chain.empty()) {
    sides.left.append_at_end(outline.release());
    return false;
  }
  const I2COORD start = chain.front()->point;
  const OutlineCut cut{start, chain.back()->point - start, side};
  if (chain.front()->outline != outline.get()) {
    file_whole(outline.release(), cut, sides);
    return false;
  }
  drop_broken_chops(*outline);
  int16_t place = 0;
  for (CHOP* chop : chain) chop->value = place++;
  chain.sort(compare_chops_by_outline_step);
  OutlineSplit split;
  split_between_chops(chain, outline->test_flag(NodeFlag::hole), split.pieces);
  chain.sort(compare_chops_by_value_asc);

  std::vector<const POLY_BASE*> crossed;
  for (const CHOP* chop : chain) crossed.push_back(chop->outline);
  for (POLY_BASE* hole : outline->children) {
    if (std::ranges::find(crossed, hole) == crossed.end()) {
      split.whole.push_back(hole);
    } else {
      for (POLY_BASE* island : hole->children) split.whole.push_back(island);
    }
  }
  Reconnection(cut, sides).run(std::move(outline), split, InnerNodes::inside_outline);
  return true;
}

}  // namespace tevk
