/*
 * Runs the classifiers on one result, either with their debug output on or with the focus box put
 * aside. The watched way asks each classifier in a fixed order, has the proposed choices scored
 * one by one, and then scores the result as a whole. The unwatched way discards the choices and
 * repeats classification, combination and the check of confusable choices.
 */
#include "engine/recog/watched_classification.h"

#include <utility>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/confusable_choices.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/classification.h"
#include "engine/recog/classifier_set.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

// If not 0, AMM scores each proposed choice too.
INT_THRESHOLD amm_score_all{0};

// What each classifier shows; the meaning of the bits is its own.
INT_THRESHOLD csel_debug_flags{0};
INT_THRESHOLD pcc_debug_flags{0};
INT_THRESHOLD sisits_debug_flags{0};
INT_THRESHOLD fwx_debug_flags{0};
INT_THRESHOLD stpm_debug_flags{0};
INT_THRESHOLD amm_debug_flags{0};

struct Watched {
  CHOICE_SOURCE source;
  // A reference, so that each run sees the threshold's present value.
  const INT_THRESHOLD& flags;
};
const Watched kWatched[] = {{STPM, stpm_debug_flags}, {AMM, amm_debug_flags},       {CSEL, csel_debug_flags},
                            {PCC, pcc_debug_flags},   {SISITS, sisits_debug_flags}, {FWX, fwx_debug_flags}};

// The choices are collected before any classifier is asked, so the list to score is fixed. The run
// is a copy; setting its expected choice doesn't reach the caller's.
void score_choices(CHAR_RESULT& result, SlotRun run) {
  std::vector<CHOICE*> proposed;
  for (CHOICE* choice : result.choices) {
    const bool is_reading = choice->codes[0] != kRejectCode && choice->codes[0] != kJoinCode;
    if (is_reading && !choice->flags.has_any(Flags(ChoiceFlag::duplicate) | ChoiceFlag::scored))
      proposed.push_back(choice);
  }
  for (CHOICE* choice : proposed) {
    run.expected = choice;
    if (amm_score_all) classifier_set_ask(AMM, run);
    // Asks CSEL only where the choice has no CSA score yet.
    if (choice->CSA == kNoScore) classifier_set_ask(CSEL, run);
  }
}

}  // namespace

void classify_result_watched(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  const SlotRun run = classifier_set_run(result, font_id, region);
  for (const auto& [source, flags] : kWatched) {
    // Must be set before the classifier is asked in the next line.
    class_mgr()[source].flags = kWatchFlag | static_cast<uint32_t>(+flags);
    classifier_set_ask(source, run);
  }
  score_choices(result, run);
  score_result_choices(result, region);
}

void reclassify_result_unwatched(CHAR_RESULT& result, POLY_REGN& region) {
  result_clear_choices(result);
  // Cleared along with the choices, so that the result no longer counts as asked when it is
  // classified again.
  result.flags.clear(ResultFlag::asked);
  // An empty box stands in while the result is read; the last line puts the old one back, so a new
  // early return would have to do so too.
  const I2BOX focus = std::exchange(debug_focus_box, {});
  classify_piece_with_set(result, 0, region);
  combine_result_choices(result, 0, result_kind_class(result, region.groups), region);
  resolve_confusable_choices(result, nullptr, 0, region);
  debug_focus_box = focus;
}

}  // namespace tevk
