#pragma once
// How likely a reading is right, on one scale for all classifiers: 81920 times the logarithm to the base 10 of its
// probability. 0 is sure, -24660 is even odds.
#include <cstdint>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

constexpr int kNoCost = CHAR_RESULT::kNotScored;

/// By what its classifier, or the combination of all, says of it.
int choice_cost(const CHOICE& choice);
/// The same with what the result's neighbours say of the result; 0 for a space.
int choice_word_cost(const CHOICE& choice, const CHAR_RESULT& result);

/// 0 to 5, doubling from -2500: for keys of the model's trees.
int cost_band(int cost);
/// What sort of result it is; selects trees of the model.
int result_kind_class(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);  // 0 to 7
int result_context_class(const CHAR_RESULT& result);                          // 0, 2, 8, 10 or 12

/// A cost that depends on how often the region's characters touch and fall apart: bits 1 and 2 of the key tell it, and
/// between the limits the costs of both are mixed.
struct StyleKey {
  int tree = 0;  // of the context trees
  int key = 0;
  int split_bit = 2;
  int join_bit = 1;
};
int class_style_cost(const CHOICE& choice, const StyleKey& key, const POLY_REGN& region);
/// The cost of a reading by its width among its neighbours.
int second_cost(const CHAR_RESULT& result, const CHOICE& choice, int font_id, const POLY_REGN& region);

/// Equal, or as hard to tell apart as '0' and 'O'.
bool choices_agree(const CHOICE* a, const CHOICE* b);
/// Whether others confirm the adaptive matcher's reading, or it is much surer than they are.
bool amm_is_decisive(const CHAR_RESULT& result);

/// The first choice of a source, UNKNOWN for any; the list's first when it has none. The second skips marks for splits,
/// joins and rejects.
CHOICE* first_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source);
CHOICE* first_real_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source);

}  // namespace tevk
