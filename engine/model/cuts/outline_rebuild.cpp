#include "engine/model/cuts/outline_rebuild.h"

#include <cstdlib>
#include <utility>

#include "engine/model/cuts/segment_views.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/run/run_state.h"
#include "host/base/log.h"

namespace tevk {
namespace {

using Pieces = SLIST<OUTLINE_SEGMENT>;

constexpr int kNoPair = 1411, kOddTurning = 1447, kTooSmall = 1495;  // in the trace
constexpr int kMinSize = 2;                                          // pixels

void trace(int code) { global_log.trace_point(code); }

void free_unlinked(std::unique_ptr<POLY_STEP> outline) {
  if (outline) detach_outline_chops(outline->chop_list());
}

/// The next record of a kind, from one on.
OUTLINE_SEGMENT* find_kind(const Pieces& list, OUTLINE_SEGMENT* from, bool is_body) {
  while (from && from->is_body != is_body) from = list.next_of(from);
  return from;
}

/// Two records, and the lists that they are in.
struct PiecePair {
  OUTLINE_SEGMENT* first;
  OUTLINE_SEGMENT* second;
  Pieces* first_list;
  Pieces* second_list;
};

/// Chooses the record that comes first along the rule, and what belongs to it: a record beside it on the same edge, or
/// one on the opposite edge when the ink went through the rule.
class PairChoice {
 public:
  PairChoice(Pieces& edge, Pieces& opposite_edge, I2COORD direction)
      : edge_(edge), opposite_(opposite_edge), direction_(direction) {}

  /// Without a second record when none is left of the other kind.
  PiecePair choose() const {
    const bool on_edge = opposite_.empty() || (!edge_.empty() && edge_.front()->key < opposite_.front()->key);
    Pieces& own = on_edge ? edge_ : opposite_;
    Pieces& other = on_edge ? opposite_ : edge_;
    OUTLINE_SEGMENT* first = own.front();
    OUTLINE_SEGMENT* beside = find_kind(own, own.next_of(first), !first->is_body);
    OUTLINE_SEGMENT* across = find_kind(other, other.front(), !first->is_body);
    if (!beside || (across && lies_across(own, *first, *beside, *across, first->is_body == on_edge))) {
      return {first, across, &own, &other};
    }
    return {first, beside, &own, &own};
  }

 private:
  int distance(const OUTLINE_SEGMENT& a, const OUTLINE_SEGMENT& b) const {
    return std::abs((a.point.x - b.point.x) * direction_.x + (a.point.y - b.point.y) * direction_.y);
  }

  /// `leads_on`: the outline comes to the rule at the first record rather than leaving it there.
  bool lies_across(const Pieces& own, const OUTLINE_SEGMENT& first, const OUTLINE_SEGMENT& beside,
                   const OUTLINE_SEGMENT& across, bool leads_on) const {
    constexpr int kFurther = 10, kTimesFurther = 3, kNearer = 5;
    constexpr double kAsNear = 1.03;
    const int to_beside = distance(beside, first);
    const int to_across = distance(across, first);
    const OUTLINE_SEGMENT* rival = find_kind(own, own.next_of(&first), first.is_body);
    if (leads_on) {
      if (to_across > to_beside + kFurther || to_across > kTimesFurther * to_beside) return false;
      return !rival || to_across <= kAsNear * distance(*rival, across);
    }
    if (to_beside <= to_across) return false;
    if (to_beside - kNearer >= to_across) return true;
    return !(rival && rival == across.partner && &beside == first.partner);
  }

  Pieces& edge_;
  Pieces& opposite_;
  I2COORD direction_;
};

/// Whether a closed outline is a piece of a character on the page.
bool is_sound(const POLY_STEP& outline, I2COORD page_size) {
  if (outline.test_flag(NodeFlag::odd_turning)) {
    trace(kOddTurning);
    show_invalid_outline(outline);
    return false;
  }
  const I2BOX& box = outline.box;
  if ((box.width() < kMinSize && box.height() < kMinSize) || outline.area == 0) {
    trace(kTooSmall);
    return false;
  }
  return I2BOX(0, 0, page_size.x, page_size.y).contains(box);
}

/// Joins the records at the front of two lists, or of one. The outline that this may close is answered.
std::unique_ptr<POLY_STEP> connect_fronts(Pieces& a, Pieces& b) {
  OUTLINE_SEGMENT* first = a.pop_front();
  return connect_segments(first, b.pop_front());
}

bool fronts_match(const Pieces& a, const OUTLINE_SEGMENT* b) { return b && a.front()->is_body != b->is_body; }

/// Joins what follows each other along an edge, up to its last record.
bool join_edge(Pieces& edge) {
  while (edge.size() >= 2) {
    if (run_is_cancelled() || !fronts_match(edge, edge.next_of(edge.front()))) return false;
    free_unlinked(connect_fronts(edge, edge));
  }
  return true;
}

}  // namespace

void rebuild_outlines_from_segments(SLIST<OUTLINE_SEGMENT>& edge, SLIST<OUTLINE_SEGMENT>& opposite_edge,
                                    const RebuiltOutlines& how, DLIST<POLY_BASE>& outlines) {
  DLIST<POLY_BASE> made;
  while (!run_is_cancelled() && !(edge.empty() && opposite_edge.empty())) {
    const PiecePair pair = PairChoice(edge, opposite_edge, how.direction).choose();
    if (!pair.second) {
      trace(kNoPair);
      break;
    }
    pair.first_list->remove(pair.first);
    pair.second_list->remove(pair.second);
    std::unique_ptr<POLY_STEP> outline = connect_segments(pair.first, pair.second);
    if (!outline) continue;
    if (!is_sound(*outline, how.page_size)) {
      free_unlinked(std::move(outline));
      continue;
    }
    DLIST<POLY_BASE> inside;
    outline->take_enclosed(made, inside);
    outline->adopt_children(inside);
    made.append_at_end(outline.release());
  }
  for (POLY_BASE* outline : made) outline->parent = how.parent;
  outlines.splice_back(made);
}

std::unique_ptr<POLY_STEP> join_segment_lists(SLIST<OUTLINE_SEGMENT>& edge, SLIST<OUTLINE_SEGMENT>& opposite_edge) {
  if (edge.empty() || !fronts_match(edge, opposite_edge.front())) return nullptr;
  free_unlinked(connect_fronts(edge, opposite_edge));
  if (!join_edge(edge) || !join_edge(opposite_edge)) return nullptr;
  if (edge.empty() || !fronts_match(edge, opposite_edge.front())) return nullptr;
  return connect_fronts(edge, opposite_edge);
}

}  // namespace tevk
