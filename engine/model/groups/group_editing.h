#pragma once
// Changes to the groups of a text line while recognition results hang on them: results always start and end at
// groups of the list, and their counts, boxes and orders stay true.
#include <cstdint>

#include "engine/model/cuts/outline_cut.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class CHOP;
class GroupRun;
class POLY_BASE;
class POLY_REGN;
class POLY_STEP;
enum class BreakKind : uint8_t;

// Results

/// The result for the run from `first` up to `end`; null when the run holds a space. A detached one stands in no list.
/// The first group must have its single-group result.
CHAR_RESULT* result_make_span(CHAR_GROUP* first, CHAR_GROUP* end, const DLIST<CHAR_GROUP>& groups, bool detached);
/// The single-group result, in front of the group's starting results.
CHAR_RESULT* group_add_result(CHAR_GROUP* group, CHAR_GROUP* end);
/// Whether the results that start in a run stand in the lists of the groups that they end at.
bool group_check_results(const GroupRun& run);

/// Moves a group that stands between two others in front of the pivot: one of these, the nearer one when null. Results
/// that would no longer be a run are freed.
void group_move_before(CHAR_GROUP* group, CHAR_GROUP* left, CHAR_GROUP* right, CHAR_GROUP* pivot, POLY_REGN& region);

// Cuts

// Both cut the group itself and return the right piece, or null when everything lay on one side. With a place in a
// list, the piece enters it behind the group.
CHAR_GROUP* group_cut_outline(CHAR_GROUP* group, const OutlineCut& cut, DLIST<CHAR_GROUP>* groups, POLY_REGN& region);
CHAR_GROUP* group_cut_at_chop(CHAR_GROUP* group, DLIST<CHOP>& chain, I2COORD side, DLIST<CHAR_GROUP>* groups,
                              POLY_REGN& region);
/// Puts the right piece of a cut behind the left one, and extends the results over both.
void group_insert_piece(CHAR_GROUP* group, CHAR_GROUP* piece, DLIST<CHAR_GROUP>& groups);

/// Moves an outline and those behind it to a new group, which enters the list behind the group; null when that would
/// leave one of them without outlines.
CHAR_GROUP* group_split_outline_list(CHAR_GROUP* group, const POLY_STEP* outline, DLIST<CHAR_GROUP>& groups);

/// A split made on copies, which it owns, while the group stays as it is.
struct TrialSplit {
  CHAR_GROUP* left = nullptr;  // null: nothing was split
  CHAR_GROUP* right = nullptr;
  OwnedNodes outlines;  // of both pieces
  OwnedGroups chain;    // both pieces, and a stand-in for the group behind them
};
/// Cuts along a copy of a chain of chops (`copy_chop_chain`).
TrialSplit group_cut_at_chops(CHAR_GROUP* group, DLIST<CHOP>& chain, I2COORD side, const DLIST<CHAR_GROUP>& groups);
TrialSplit group_trial_chain(CHAR_GROUP* group, CutSides& pieces, const DLIST<CHAR_GROUP>& groups);
/// Lets the pieces stand in the list in place of the group while they are looked at, and takes them out again.
void group_show_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups);
void group_hide_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups);
/// Puts the pieces in the place of the group, which is freed. `groups` is the list that it stands in.
void group_commit_split(CHAR_GROUP* group, TrialSplit& split, DLIST<CHAR_GROUP>& groups, POLY_REGN& region);

// Copies

/// A copy over the same outlines, without one of them and without those of at most `area_limit`.
CHAR_GROUP* group_copy_without(const CHAR_GROUP& group, const POLY_STEP* excluded, int area_limit);
struct RunToCopy {
  CHAR_GROUP* first = nullptr;
  CHAR_GROUP* stop = nullptr;  // copied whole
  int limited_count = 0;       // groups that the area limit applies to
  int area_limit = 0;
  const POLY_STEP* excluded = nullptr;
};
/// Copies a run in this way; groups that lose all their outlines are left out.
void group_regroup_region(const RunToCopy& what, const DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& to);

// Joining and removing

/// Joins b, which stands in no list, to a, and frees it. The results that start at a are freed.
void group_absorb(CHAR_GROUP* a, CHAR_GROUP* b);
/// Joins the groups of a detached result into its first one.
void group_join_result(CHAR_RESULT* result, DLIST<CHAR_GROUP>& groups);

/// Takes a group and its outlines out of the region; returns the group that followed. When a word loses its last
/// group, a space goes too: the one before it when `side` is below 0, otherwise the one behind it.
CHAR_GROUP* group_remove(CHAR_GROUP* group, POLY_REGN& region, int side);

// Other lists

/// A space between two groups, or after the last one; the caller inserts it.
CHAR_GROUP* group_make_from_code(const CHAR_GROUP& before, CHAR_GROUP* next, BreakKind kind);

}  // namespace tevk
