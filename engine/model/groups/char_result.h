#pragma once
// Recognition results: runs of groups taken as one character.
#include <cstdint>
#include <memory>

#include "engine/model/groups/choice.h"
#include "engine/model/item_pool.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
class POLY_STEP;

enum class ResultFlag : uint32_t {
  reference = 0x1,  // carries choices of the reference text
  chosen = 0x2,     // on the path that was taken
  recombine = 0x4,  // its scored choices are out of date
  split_mark = 0x8,
  join_mark = 0x10,
  cut_piece = 0x20,  // single result of a piece of a split
  span = 0x40,       // made for a run of groups
  chosen_before = 0x80,
  spare_mark = 0x100,  // no stage has a use for it; tree files keep it
  pcc_junk = 0x200,
  csel_misfit = 0x400,
  held = 0x800,  // one of its groups is held; kept up by `result_update_held`
  digits_removed = 0x1000,
  csel_join = 0x2000,
  set_by_hand = 0x4000,  // not to be classified again
  never_held = 0x8000,
  classified = 0x10000,
  asked = 0x20000,
  separator_cut = 0x40000,
  italic = 0x400000,
  upright = 0x800000,
  serif = 0x1000000,
  sans = 0x2000000,
  letter_spaced = 0x4000000,
};

/// One cell of the segmentation: a run of groups, and what it may stand for. Results belong to the records of the
/// page in work.
class CHAR_RESULT : public SLIST_PTR {
 public:
  static constexpr int32_t kNotScored = -300000;

  CHAR_RESULT() = default;
  ~CHAR_RESULT();

  I2BOX box;
  SLIST<CHOICE> choices;              // owned, in the order of `choice_list_insert`
  CHAR_GROUP* first_group = nullptr;  // the result stands in its starting results
  CHAR_GROUP* end_group = nullptr;  // the group after the run; unless detached, the result stands in its ending results
  CHAR_GROUP* traced_group = nullptr;  // owned; traced from `bitmap`, stands in for the run's groups
  std::unique_ptr<PIXELS> bitmap;      // an image of its own, for a cut-out or edited character
  CHOICE* current_choice = nullptr;
  CHOICE* adaptive_choice = nullptr;  // the adaptive matcher's

  int32_t context_cost = kNotScored;
  int32_t second_context_cost = kNotScored;
  int32_t least_context_cost = kNotScored;
  uint16_t perimeter = 0;  // sum over the run's outlines, at most 32767
  uint16_t group_count = 0;
  uint8_t strong_chops = 0;
  uint8_t highest_chop = 0;
  uint8_t chop_score = 0;
  uint8_t chop_tries = 0;  // also tells which chopper is to be tried next
  I2BOX parted_box;        // its box when a cut between its outlines was last looked for
  Flags<ResultFlag> flags;
  RetiredMark retired;
  uint64_t settled = 0;  // fingerprint of what its scores follow from, when they were last worked out
};

/// A result without groups.
CHAR_RESULT* result_init();
/// Enters the end group's ending results; the caller puts it into the first group's starting results.
CHAR_RESULT* result_init_span(CHAR_GROUP* first, CHAR_GROUP* end, const I2BOX& box, int group_count, int perimeter);
/// Same counts, scores and flags alone.
CHAR_RESULT* result_clone(const CHAR_RESULT& source);
/// Same measures and choices, but no groups and no bitmap.
CHAR_RESULT* result_copy(const CHAR_RESULT& source);
/// Takes a result, which stands in no list, out of use with its choices.
void result_free(CHAR_RESULT* result);
void result_list_clear(SLIST<CHAR_RESULT>& results);
/// Moves the result to the ending results of another end group, or of none.
void result_set_end(CHAR_RESULT& result, CHAR_GROUP* end);

void result_set_chop_score(CHAR_RESULT& result, int score);

/// The current choice, unless it is a reject and another isn't.
CHOICE* result_best_choice(const CHAR_RESULT& result);
/// Makes CSEL's best choice current when it is this character.
void result_select_csel_choice(CHAR_RESULT& result, char16_t code);
bool result_has_choice_from_other_source(const CHAR_RESULT& result, char16_t code, CHOICE_SOURCE source);
/// Frees all choices; none is current any more.
void result_clear_choices(CHAR_RESULT& result);
/// To be told before one of its choices is freed.
void result_forget_choice(CHAR_RESULT& result, const CHOICE* choice);

/// The current choice when it is a reject, otherwise what PCC proposed, a space its first choice, others what FWX did; a
/// reject when there is none of these.
CHOICE* result_choice_or_reject(const CHAR_RESULT& result);

/// The result for the run from one group up to another, or null.
CHAR_RESULT* result_over(const CHAR_GROUP& first, const CHAR_GROUP* end);
/// The result of a group alone among those that start or end at it, or null.
CHAR_RESULT* result_list_find_single(const SLIST<CHAR_RESULT>& starting_results);
CHAR_RESULT* result_list_find_single(const ISLIST<CHAR_RESULT>& ending_results);
/// The result of the group just before or behind a result, alone; null at the ends.
CHAR_RESULT* single_before(const CHAR_RESULT& result);
CHAR_RESULT* single_after(const CHAR_RESULT& result);
bool is_space(const CHAR_RESULT& result);

/// Whether a chop of this value tells that a character is rather two.
bool is_strong_chop(int value);
/// Counts the strong chops on the first group and notes the highest value.
void result_update_chop_count(CHAR_RESULT& result);

}  // namespace tevk
