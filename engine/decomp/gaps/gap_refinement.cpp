// Ties the loose ends of gaps to the region's edge or to other gaps.
#include "engine/decomp/gaps/gap_refinement.h"

#include "engine/decomp/gaps/gap_crossings.h"
#include "engine/decomp/gaps/gap_measures.h"
#include "engine/decomp/gaps/gap_search.h"
#include "engine/params/decomp.h"

namespace tevk {
namespace {

// The limit is tested between rounds. A round that searches ends counts two phases, so 31 such
// rounds can run, the last one starting at 60; without the search it is 61.
constexpr int kMaxPhases = 61;
constexpr int kFreeColumnStrength = 6;  // a gap between columns that is as strong may have loose ends

/// Ends are examined first; only then they are moved as well.
enum class Phase { examine, move };
enum class Outcome { unchanged, changed, dropped };

// Decides the fate of one gap in one phase. An end counts as tied at the box edge, at a piece that
// continues the gap, or at a crossing gap. Built anew for each gap, so between passes just the
// list and the gap's own fields, such as its search flags, carry over.
class GapTying {
 public:
  GapTying(GapField& own, GapField& other, CLUMP& gap, Phase phase)
      : own_(own), other_(other), gap_(gap), phase_(phase) {}

  Outcome tie_ends(bool search_ends) {
    // Gaps between rows are judged as they come, those between columns once their ends were moved.
    const bool is_row = own_.kind == ClumpKind::row;
    if (is_row && strength() == 0) return Outcome::dropped;
    for (End& end : ends_) examine(end);
    const int column_strength = is_row ? 0 : strength();
    if (!is_row && column_strength == 0) return Outcome::dropped;

    if (search_ends) {
      for (End& end : ends_) search(end);
    }
    if (column_strength < kFreeColumnStrength) {
      // When both ends see the same crossing, moving both there would shrink the gap to no length.
      // The lone loose end then stays loose and the gap is dropped.
      if (ends_[0].crossing != ends_[1].crossing) {
        for (End& end : ends_) reach_crossing(end);
      }
      if (!ends_[0].is_tied || !ends_[1].is_tied) return Outcome::dropped;
    }

    bool has_new_gaps = false;
    for (End& end : ends_) has_new_gaps |= keep_found(end);
    if (has_moved_) measure_gap(own_, own_.box, gap_);
    return has_moved_ || has_new_gaps ? Outcome::changed : Outcome::unchanged;
  }

 private:
  // Owns the gaps found for this end until keep_found hands them to the list; if the gap is
  // dropped first, they are freed with it.
  struct End {
    GapEnd side;
    bool is_tied = false;
    const CLUMP* crossing = nullptr;  // the outermost gap that crosses near this end
    NewCrossings found = {};
  };

  int strength() const { return score_gap(own_, own_.box, gap_); }

  /// How far a place lies inside the gap, seen from an end.
  float depth_of(const End& end, float x) const {
    return end.side == GapEnd::left ? x - gap_.end_a.x : gap_.end_b.x - x;
  }

  // While examining, ends are still marked as tied but stay where they are.
  void move(const End& end, float x) {
    if (phase_ != Phase::move) return;
    end.side == GapEnd::left ? set_gap_ends(gap_, x, gap_.end_b.x) : set_gap_ends(gap_, gap_.end_a.x, x);
    has_moved_ = true;
  }

  void examine(End& end) {
    end.is_tied = is_at_edge(end.side) || is_continued(end.side);
    if (end.is_tied) return;
    end.crossing = outermost_crossing(end.side);
    if (!end.crossing) return;
    const float x = gap_centre(*end.crossing), depth = depth_of(end, x);
    // With thicknesses of 4 for the crossing and 3 for this gap, an end up to 5 past the
    // crossing's centre is tied. A positive depth is overhang, which is then cut back to that
    // centre.
    end.is_tied = end.crossing->thickness / 2 + gap_.thickness >= depth;
    if (end.is_tied && depth > 0) move(end, x);
  }

  bool is_at_edge(GapEnd side) const {
    return side == GapEnd::left ? gap_.end_a.x - 1 <= own_.box.left : gap_.end_b.x + 1 >= own_.box.right;
  }

  bool is_continued(GapEnd side) const {
    const bool is_left = side == GapEnd::left;
    const CLUMP* next = is_left ? own_.gaps.previous_of(&gap_) : own_.gaps.next_of(&gap_);
    return next && gap_centre(*next) == gap_centre(gap_) &&
           (is_left ? next->end_b.x == gap_.end_a.x : next->end_a.x == gap_.end_b.x);
  }

  // Relies on the list being ordered by position: the first crossing is the outermost on the left,
  // the last one on the right.
  const CLUMP* outermost_crossing(GapEnd side) const {
    const CLUMP* outermost = nullptr;
    for (const CLUMP* gap : other_.gaps) {
      if (!gaps_cross(gap_, *gap)) continue;
      outermost = gap;
      if (side == GapEnd::left) break;
    }
    return outermost;
  }

  void search(End& end) {
    bool& was_searched = end.side == GapEnd::left ? gap_.start_done : gap_.end_done;
    if (end.is_tied || was_searched) return;
    // Set before the result is known, so a fruitless search isn't repeated in later rounds.
    was_searched = true;
    end.found = search_crossing_at_end(own_, other_, gap_, end.side);
    if (!end.found.first) return;
    end.is_tied = true;
    // Clearing this makes the two ends differ in tie_ends, so the other end may still reach the
    // crossing they shared.
    end.crossing = nullptr;
  }

  void reach_crossing(End& end) {
    if (end.is_tied || !end.crossing) return;
    end.is_tied = true;
    move(end, gap_centre(*end.crossing));
  }

  bool is_known(const NewCrossings& found) const {
    if (zuli_colcutstest == 0) return false;
    for (const CLUMP* gap : other_.gaps) {
      if (gap_centre(*gap) == gap_centre(*found.first)) return true;
      // Of new gaps between rows only the first one counts.
      if (other_.kind == ClumpKind::column && found.second && gap_centre(*gap) == gap_centre(*found.second))
        return true;
    }
    return false;
  }

  /// Enters the gaps that were found at an end, and lets it reach the nearer one.
  bool keep_found(End& end) {
    if (!end.found.first || is_known(end.found)) return false;
    // Read before release() empties the pointer.
    float x = gap_centre(*end.found.first);
    clump_insert_by_key1(end.found.first.release(), other_.gaps);
    if (end.found.second) {
      const float second = gap_centre(*end.found.second);
      // For a left end at 10 with finds at 14 and 12, the end goes to 12, so the gap still meets
      // both.
      if (depth_of(end, second) < depth_of(end, x)) x = second;
      clump_insert_by_key1(end.found.second.release(), other_.gaps);
    }
    move(end, x);
    return true;
  }

  GapField& own_;
  GapField& other_;
  CLUMP& gap_;
  Phase phase_;
  End ends_[2] = {{GapEnd::left}, {GapEnd::right}};
  bool has_moved_ = false;
};

bool refine_field(GapField& own, GapField& other, Phase phase, bool search_ends) {
  bool changed = false;
  DLIST_ITERATOR<CLUMP> place(own.gaps);
  for (CLUMP* gap = place.begin(); gap;) {
    const Outcome outcome = GapTying(own, other, *gap, phase).tie_ends(search_ends);
    changed |= outcome != Outcome::unchanged;
    if (outcome == Outcome::dropped) {
      // The iterator isn't advanced after a removal; the loop goes on with the gap it then stands
      // at.
      delete place.remove();
      gap = *place;
    } else {
      gap = place.next();
    }
  }
  return changed;
}

}  // namespace

void refine_gaps(GapField& rows, GapField& columns, bool search_ends) {
  // Dropping or moving a gap can loosen ends that were tied to it, so rounds repeat until one
  // changes nothing.
  bool changed = true;
  for (int phases = 0; changed && phases < kMaxPhases;) {
    changed = false;
    for (Phase phase : {Phase::examine, Phase::move}) {
      if (phase == Phase::examine && !search_ends) continue;
      changed |= refine_field(rows, columns, phase, search_ends);
      changed |= refine_field(columns, rows, phase, search_ends);
      ++phases;
    }
  }
}

}  // namespace tevk
