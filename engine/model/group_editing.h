#pragma once
// Changes to the groups of a text line while recognition results hang on them: results always start and end at
// groups of the list, and their counts, boxes and orders stay true.
#include <cstdint>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class POLY_BASE;
class POLY_REGN;
class POLY_STEP;
struct CHOP;
enum class BreakKind : uint8_t;

/// The result for the run from `first` up to `end`; null when the run holds a space. A detached one stands in no list.
CHAR_RESULT* result_make_span(CHAR_GROUP* first, CHAR_GROUP* end, const DLIST<CHAR_GROUP>& groups, bool detached);
/// The single-group result, in front of the group's starting results.
CHAR_RESULT* group_add_result(CHAR_GROUP* group, CHAR_GROUP* end);

/// Moves a group between two others, and frees the results that no longer hang together. Without a pivot it goes next
/// to the nearer one.
void group_move_before(CHAR_GROUP* group, CHAR_GROUP* left, CHAR_GROUP* right, CHAR_GROUP* pivot,
                       DLIST<CHAR_GROUP>& groups);

/// A straight cut: `side` tells which pieces lie to the left.
struct StraightCut {
  I2COORD point;
  I2COORD vector;
  I2COORD side;
};
// Both cut the group itself and return the right piece, or null when everything lay on one side. With a place in a
// list, the piece enters it behind the group.
CHAR_GROUP* group_cut_outline(CHAR_GROUP* group, const StraightCut& line, DLIST_ITERATOR<CHAR_GROUP>* place,
                              POLY_REGN& region);
CHAR_GROUP* group_cut_at_chop(CHAR_GROUP* group, DLIST<CHOP>& chops, I2COORD side, DLIST_ITERATOR<CHAR_GROUP>* place,
                              POLY_REGN& region);
/// Puts the right piece of a cut behind the left one, and extends the results over both.
void group_insert_piece(CHAR_GROUP* group, CHAR_GROUP* piece, DLIST_ITERATOR<CHAR_GROUP>& place);

/// A split made on copies, while the group stays as it is.
struct TrialSplit {
  CHAR_GROUP* left = nullptr;  // null: nothing was split
  CHAR_GROUP* right = nullptr;
};
/// Appends both pieces, and a placeholder for the group after `group`, to `chain`.
TrialSplit group_cut_at_chops(CHAR_GROUP* group, DLIST<CHOP>& chops, I2COORD side, const DLIST<CHAR_GROUP>& groups,
                              DLIST<CHAR_GROUP>& chain, DLIST<POLY_BASE>& outlines);
TrialSplit group_trial_chain(CHAR_GROUP* group, ISLIST<POLY_STEP>& left, ISLIST<POLY_STEP>& right,
                             const DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& chain, DLIST<POLY_BASE>& outlines);
/// Puts the pieces of a trial split in the place of the group, which is freed.
void group_commit_split(DLIST<CHAR_GROUP>& chain, DLIST<POLY_BASE>& new_outlines, DLIST_ITERATOR<CHAR_GROUP>& place,
                        POLY_REGN& region);

CHAR_GROUP* group_copy_with_outlines(CHAR_GROUP* group, DLIST<POLY_BASE>& outlines);
/// Copies a run, its last group included, with the results that lie in it.
void group_copy_run(CHAR_GROUP* first, CHAR_GROUP* last, const DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& to,
                    DLIST<POLY_BASE>& outlines);
/// A copy without one outline and without those of at most `area_limit`.
CHAR_GROUP* group_copy_without(const CHAR_GROUP& group, const POLY_STEP* excluded, int area_limit);
struct Regrouping {
  CHAR_GROUP* first = nullptr;
  int count = 0;  // groups that the area limit applies to
  CHAR_GROUP* stop = nullptr;
  int area_limit = 0;
  const POLY_STEP* excluded = nullptr;
};
void group_regroup_region(const Regrouping& what, const DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& to);

/// Joins b, which stands in no list, to a, and frees it.
void group_absorb(CHAR_GROUP* a, CHAR_GROUP* b);
/// Joins the groups of a detached result into its first one.
void group_join_result(CHAR_RESULT* result, DLIST<CHAR_GROUP>& groups);

/// Takes a group and its outlines out of the region; returns the group that followed. When a word loses its last
/// group, the space on the given side goes too: before it for -1, otherwise behind it.
CHAR_GROUP* group_remove(CHAR_GROUP* group, POLY_REGN& region, int side);

struct GroupMove {
  DLIST<CHAR_GROUP>& to;
  DLIST<CHAR_GROUP>& from;
  DLIST<POLY_BASE>& outlines_to;
  DLIST<POLY_BASE>& outlines_from;
};
/// Moves the groups after `source` up to `stop` behind `target`, which takes over what `source` had.
void group_move_groups(CHAR_GROUP* target, CHAR_GROUP* source, CHAR_GROUP* stop, const GroupMove& lists);

/// A space between two groups, or after the last one; the caller inserts it.
CHAR_GROUP* group_make_from_code(const CHAR_GROUP& before, CHAR_GROUP* next, BreakKind kind);

/// Moves the groups that lie inside the node's outline to the end of `to`.
void groups_move_inside_outline(const POLY_BASE& node, DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& to);

}  // namespace tevk
