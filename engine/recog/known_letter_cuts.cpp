/*
 * Goes through the groups of each region, looks up which of the page's own letters stand in a
 * group's box, and cuts the image after the first when there is a second. What was cut is
 * classified again. The region's language is set before its groups are visited, because the
 * classifiers are asked within the loop.
 */
#include "engine/recog/known_letter_cuts.h"

#include "engine/chop/letter_box_cut.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/region_language.h"
#include "engine/run/run_state.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

/// Cuts the first letter off when another one stands behind it in the group.
bool cut_first_letter_off(const CHAR_GROUP& group, POLY_REGN& region) {
  CHAR_RESULT* result = group.starting_results.front();
  if (group.space_kind != BreakKind::none || !result) return false;
  const LetterPair<LETTER> letters = known_letters_alternatives(class_mgr().known_letters, group.box);
  if (!letters.second) return false;
  const I2BOX next = letters.second->box();
  return chop_word_image(*result, letters.first->box(), &next, region) != nullptr;
}

}  // namespace

void cut_at_known_letters(const ISLIST<POLY_REGN>& regions) {
  if (class_mgr().known_letters.is_empty()) return;
  for (POLY_REGN* region : regions) {
    use_region_language(*region);
    bool is_piece = false;
    for (CHAR_GROUP* group : region->groups) {
      end_if_cancelled();
      const bool is_cut = cut_first_letter_off(*group, *region);
      // The group after a cut one is read again even if it isn't cut itself: cuts in the first and
      // second group lead to new readings of the first, second and third.
      if (is_cut || is_piece) classify_blob_with_set(*group->starting_results.front(), *region, BlobPass::all);
      is_piece = is_cut;
    }
  }
}

}  // namespace tevk
