#pragma once
// What every change to a list of groups needs to keep its results true.
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class POLY_REGN;
class POLY_STEP;

/// Takes a result out of its first group's list and frees it.
void result_drop(CHAR_RESULT* result);
/// Puts a result among the starting results of a group, in the order of their group counts.
void result_enter(CHAR_RESULT* result, CHAR_GROUP* first);
/// Lets the results that end at one group end at another, or at none.
void move_ends(CHAR_GROUP& from, CHAR_GROUP* to);
/// The first group behind the last space before `group`.
CHAR_GROUP* first_of_word(CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups);
/// Measures anew how many groups, and which box, all results have that reach `place` from within its word.
void recount_results(CHAR_GROUP* place, const DLIST<CHAR_GROUP>& groups);

/// Gives two pieces of a group their own results, up to `end`, and marks the cut between them.
void join_at_cut(CHAR_GROUP* left, CHAR_GROUP* right, CHAR_GROUP* end);
/// Takes a group out of a list and frees it. The results over it go on without it, unless another says the same.
void group_take_out(CHAR_GROUP* group, DLIST<CHAR_GROUP>& groups);

/// What the group's outlines hang on in the tree; the region when that isn't known.
POLY_BASE& place_in_tree(const CHAR_GROUP& group, POLY_REGN& region);
/// Takes an outline out of the tree.
POLY_STEP* unlink_outline(POLY_STEP* outline);
/// Lets words and lines that begin at or before a group do so at `first`, and lines that it is the last of end with
/// `last`.
void replace_in_region(const CHAR_GROUP& group, CHAR_GROUP* first, CHAR_GROUP* last, POLY_REGN& region);

}  // namespace tevk
