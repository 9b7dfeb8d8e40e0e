#include "engine/model/cuts/outline_cut.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "engine/model/cuts/line_crossings.h"
#include "engine/model/cuts/segment_views.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// Outlines that are cut together: the pieces, and the nodes inside them that stay whole.
struct OutlineSplit {
  SidePieces pieces;
  std::vector<POLY_BASE*> whole;
  int64_t area = 0;        // of what is cut
  bool has_chops = false;  // on any of them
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
    global_log.trace_point(kOddTurning);
    show_invalid_outline(outline);
    return false;
  }
  if (outline.area == 0) global_log.trace_point(kNoArea);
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

/// What the cut leaves of an outline, on its way to the sides that were asked for.
class Reconnection {
 public:
  Reconnection(const OutlineCut& cut, CutSides& sides) : cut_(cut), sides_(sides) {}

  /// The outline stays as it was when there are pieces on one side only, where it goes then, or when ink got lost.
  void run(std::unique_ptr<POLY_STEP> outline, OutlineSplit& split, InnerNodes inner) {
    relink_chops(split.pieces.left);
    relink_chops(split.pieces.right);
    left_ = close_pieces(split.pieces.left);
    right_ = close_pieces(split.pieces.right);
    if (left_.empty() != right_.empty()) {
      DLIST<POLY_BASE>& side = left_.empty() ? sides_.right : sides_.left;
      undo(*outline);
      side.append_at_end(outline.release());
    } else if (left_.empty() || lost_area(split.area) > kMostTrimmed) {
      undo(*outline);
      file_whole(outline.release(), cut_, sides_);
    } else {
      place_whole(split.whole, inner);
      sides_.left.splice_back(left_);
      sides_.right.splice_back(right_);
    }
    // While the old outline still holds the chops that some lead to.
    if (split.has_chops) drop_broken_chops(sides_);
  }

 private:
  static constexpr int kMostTrimmed = 3;  // pixels that bridges may cut off

  /// How much less the new outlines enclose than the old ones with the given area.
  int64_t lost_area(int64_t area) const {
    int64_t kept = 0;
    for (const DLIST<POLY_BASE>* closed : {&left_, &right_}) {
      for (const POLY_BASE* outline : *closed) kept += outline->area;
    }
    return area < 0 ? kept - area : area - kept;
  }

  /// Frees the new outlines, and leads the chops of the old one back to each other.
  void undo(POLY_STEP& outline) {
    for_subtree<POLY_BASE>(outline, [](POLY_BASE& node) {
      POLY_STEP* chain = as_chain(&node);
      if (!chain) return;
      for (CHOP* chop : chain->chop_list()) {
        if (chop->partner) chop->partner->partner = chop;
      }
    });
    outline.clear_chop_links();
    for (DLIST<POLY_BASE>* closed : {&left_, &right_}) {
      while (POLY_BASE* node = closed->pop_front()) free_unlinked(std::unique_ptr<POLY_STEP>(as_chain(node)));
    }
  }

  /// Nodes stay with the outline around them, also where the cut ends in the ink and the line beyond would part them.
  void place_whole(std::span<POLY_BASE* const> nodes, InnerNodes inner) {
    CutSides loose;
    for (POLY_BASE* node : nodes) {
      node->parent->children.remove(node);
      node->parent = nullptr;
      file_whole(node, cut_, loose);
    }
    give_to_enclosing(loose.left, left_, sides_.left, inner);
    give_to_enclosing(loose.left, right_, sides_.right, inner);
    give_to_enclosing(loose.right, right_, sides_.right, inner);
    give_to_enclosing(loose.right, left_, sides_.left, inner);
    sides_.left.splice_back(loose.left);
    sides_.right.splice_back(loose.right);
  }

  static void give_to_enclosing(DLIST<POLY_BASE>& loose, const DLIST<POLY_BASE>& outlines, DLIST<POLY_BASE>& side,
                                InnerNodes inner) {
    for (POLY_BASE* outline : outlines) {
      if (loose.empty()) return;
      DLIST<POLY_BASE> enclosed;
      outline->take_enclosed(loose, enclosed);
      if (inner == InnerNodes::inside_outline) outline->adopt_children(enclosed);
      side.splice_back(enclosed);
    }
  }

  const OutlineCut& cut_;
  CutSides& sides_;
  DLIST<POLY_BASE> left_;
  DLIST<POLY_BASE> right_;
};

/// Makes the pieces between the chops on an outline. False when they don't part it.
bool split_between_chops(POLY_STEP& outline, const DLIST<CHOP>& chain, bool cuts_hole, SidePieces& pieces) {
  std::vector<const CHOP*> chops;
  for (const CHOP* chop : chain) {
    if (chop->outline == &outline) chops.push_back(chop);
  }
  if (chops.empty() || chops.size() % 2 != 0) return false;  // the cut ends inside
  std::ranges::stable_sort(chops, {}, &CHOP::step);
  if (chops.front()->step == chops.back()->step) return false;
  const auto place_of = [](const CHOP& chop) {
    return OutlineBreak{chop.step, chop.point, static_cast<float>(chop.value)};
  };
  for (std::size_t i = 0; i < chops.size(); ++i) {
    const CHOP& next = *chops[i + 1 < chops.size() ? i + 1 : 0];
    SLIST<OUTLINE_SEGMENT>& side = (chops[i]->side > 0) == cuts_hole ? pieces.right : pieces.left;
    add_outline_segment_pair(outline, place_of(*chops[i]), place_of(next), side, side);
  }
  return true;
}

/// Splits an outline and what lies in it. `split_one` makes the pieces of one outline, and answers whether there are
/// any. False when the outline itself has none.
template <class SplitOne>
bool split_nested(POLY_STEP& outline, OutlineSplit& split, SplitOne split_one) {
  for_subtree<const POLY_BASE>(outline, [&split](const POLY_BASE& node) {
    const POLY_STEP* chain = as_chain(&node);
    split.has_chops = split.has_chops || (chain && !chain->chop_list().empty());
  });
  if (split.has_chops) drop_broken_chops(outline);
  if (!split_one(outline)) return false;
  split.area += outline.area;
  std::vector<POLY_STEP*> open{&outline};
  while (!open.empty()) {
    const POLY_STEP* around = open.back();
    open.pop_back();
    for (POLY_BASE* node : around->children) {
      POLY_STEP* inner = as_chain(node);
      if (inner && split_one(*inner)) {
        split.area += inner->area;
        open.push_back(inner);
      } else {
        split.whole.push_back(node);
      }
    }
  }
  return true;
}

}  // namespace

void cut_outline_along_line(std::unique_ptr<POLY_STEP> outline, const OutlineCut& cut, CutSides& sides) {
  OutlineSplit split;
  const auto split_one = [&](POLY_STEP& chain) { return split_outline_along_line(chain, cut, split.pieces); };
  if (!split_nested(*outline, split, split_one)) return file_whole(outline.release(), cut, sides);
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
  int16_t place = 0;
  for (CHOP* chop : chain) chop->value = place++;
  OutlineSplit split;
  const bool cuts_hole = outline->test_flag(NodeFlag::hole);
  const auto split_one = [&](POLY_STEP& inner) { return split_between_chops(inner, chain, cuts_hole, split.pieces); };
  if (split_nested(*outline, split, split_one)) {
    Reconnection(cut, sides).run(std::move(outline), split, InnerNodes::inside_outline);
  } else {
    file_whole(outline.release(), cut, sides);
  }
  return true;
}

}  // namespace tevk
