#pragma once
// What a result looks like among its neighbours, as keys of the model's `context_trees`: the engine looks costs up by
// them, and a program that makes the model counts by them.
#include "engine/chop/tree_key.h"
#include "engine/model/groups/char_result.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// What sort of result it is: the tree of `class_trees_1` and `class_trees_2` for its readings, 0 to 7.
int result_kind_class(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
/// The same for a result that was asked before.
int result_kind_class(const CHAR_RESULT& result);
/// The pair of `context_trees` for the result itself.
enum ContextClass {
  kSeenPitchContext = 0,
  kPitchContext = 2,
  kBlobContext = 8,  // before it was classified as a piece of a word
  kPieceContext = 10,
  kHeldContext = 12,
  kOwnContext = 14,  // stands for the result's own
};
int result_context_class(const CHAR_RESULT& result);

/// Where the cost of a result stands.
struct CONTEXT_KEY {
  int tree = 0;
  int class_id = -1;
  TREE_KEY key;
  int second_class = 0;

  // The digits of the key that tell whether characters of the region often touch, and often fall apart; 0 where it
  // tells neither.
  int split_digit = 0;
  int join_digit = 0;
};
struct ContextKeys {
  CONTEXT_KEY own;          // of the cost by the result alone: how likely it isn't more than one character
  CONTEXT_KEY before_next;  // of the cost before its right neighbour: how likely it isn't less than one
};
ContextKeys context_keys(CHAR_RESULT& result, int context_class, const POLY_REGN& region);
/// What the keys of all readings by their widths have in common.
struct WidthSurroundings {
  TREE_KEY::Digit gap;
  TREE_KEY::Digit cuts;
};
WidthSurroundings width_surroundings(const CHAR_RESULT& result, int font_id, const POLY_REGN& region);
/// Of the cost of a reading by its width.
CONTEXT_KEY width_key(const CHAR_RESULT& result, const CHOICE& reading, int font_id,
                      const WidthSurroundings& surroundings, const POLY_REGN& region);

/// For regions that are neither sure to have touching characters nor sure to have none, the costs of both are mixed;
/// the same for characters in pieces.
int context_cost(const CONTEXT_KEY& key, const POLY_REGN& region);

/// A character's width for the mean width of its region: what the model's `widths` are measured in.
float relative_width(const CHAR_RESULT& result, const POLY_REGN& region);

}  // namespace tevk
