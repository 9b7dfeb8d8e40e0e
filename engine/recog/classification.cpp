/*
 * Runs the classifiers over a result and leaves their votes in its list of choices. Whole groups
 * get a quick pass in which CSEL answers first, PCC next, and FWX where those two leave a need for
 * it; pieces of words get the remaining classifiers too and are then scored. The character from
 * CSEL is kept as the current choice, and later steps and passes go by it. Flags on the result
 * record what has been done, so that FWX isn't asked twice for a piece.
 */
#include "engine/recog/classification.h"

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/choices/context_costs.h"
#include "engine/recog/classifier_set.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

// Characters that FWX looks at even where PCC answered.
INT_THRESHOLD fwx_tall_letters{0};
INT_THRESHOLD fwx_percent{0};
DOUBLE_THRESHOLD fwx_square_ratio{1.125};

constexpr std::u16string_view kTallLetters = u"l1I";
constexpr std::u16string_view kRoundSigns = u"0Oo*.";

// Choices marked as scored are passed over even if they carry the same source.
bool is_from(const CHOICE& choice, CHOICE_SOURCE source) {
  return choice.source == source && !choice.flags.has(ChoiceFlag::scored);
}
CHOICE* first_from(CHOICE_SOURCE source, const CHAR_RESULT& result) {
  for (CHOICE* choice : result.choices) {
    if (is_from(*choice, source)) return choice;
  }
  return nullptr;
}
CHOICE* nearest_from(CHOICE_SOURCE source, const CHAR_RESULT& result) {
  CHOICE* nearest = nullptr;
  for (CHOICE* choice : result.choices) {
    // Of equally near choices the earlier one in the list is kept.
    if (is_from(*choice, source) && (!nearest || choice->D < nearest->D)) nearest = choice;
  }
  return nearest;
}

/// Takes CSEL's vote for the character; without one it is a reject.
void set_current_choice(CHAR_RESULT& result, CHOICE* vote) {
  result.current_choice = vote ? vote : shared_reject_choice();
  result.flags.set(ResultFlag::csel_misfit, result.current_choice->flags.has(ChoiceFlag::misfit));
  // Cleared first, as the loop can only set it and an earlier reading may have left it on.
  result.flags.clear(ResultFlag::csel_join);
  for (const CHOICE* choice : result.choices) {
    if (is_from(*choice, CSEL) && choice->codes[0] == kJoinCode) result.flags.set(ResultFlag::csel_join);
  }
}

/// What a letter that is known in advance stands for; fractions are written out.
std::u16string_view known_text(const LETTER& letter) {
  switch (letter.code) {
    case u'¼':
      return u"1/4";
    case u'½':
      return u"1/2";
    case u'¾':
      return u"3/4";
    default:
      // The view points into `letter`, which must outlive its use.
      return {&letter.code, 1};
  }
}

/// Lets the one letter that is known to stand exactly here vote as FWX; false when there is none or a doubt.
bool known_letter_vote(CHAR_RESULT& result) {
  const KNOWN_LETTERS& known = class_mgr().known_letters;
  const CHOICE* current = result.current_choice;
  // Where CSEL gave up or hasn't answered, the known letters aren't trusted to name the character.
  if (known.is_empty() || !current || current->codes[0] == kRejectCode) return false;
  const LETTER* here = nullptr;
  for (const LETTER* letter : known_letters_alternatives(known, result.box).candidates) {
    // One candidate outside the dictionary is doubt enough, even if another fits exactly.
    if (!letter->in_dictionary()) return false;
    if (letter->box() != result.box) continue;
    // Two letters with the very same box leave it open which one is meant.
    if (here) return false;
    here = letter;
  }
  if (!here) return false;
  CHOICE* vote = choice_new(choice_init_codes(FWX, 0, known_text(*here)));
  vote->R = 0;
  // Marked before the insertion, because the place in the list goes by fit.
  choice_mark_misfit(*vote, result);
  choice_list_insert_by_fit(vote, result.choices);
  return true;
}

void ask_fwx(const SlotRun& run) {
  if (!class_mgr()[FWX].is_on()) return;
  // A known letter takes the place of the classifier's own answer, and the flag below is set
  // either way.
  if (!known_letter_vote(*run.result)) classifier_set_ask(FWX, run);
  run.result->flags.set(ResultFlag::asked);
}

/// A small filled ring or dot in the band of x: letters, digits and marks look alike there.
bool is_round_in_band(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  const I2BOX& box = result.box;
  const LineRows& rows = result.first_group->rows;
  // Twice the centre of the box is compared with twice the middle of the band, so the centre may
  // lie an eighth of the x height too low. With the base at 100 and the mean row at 80, top and
  // bottom may add up to 185; a dot from 96 to 100 gives 196 and is out. Upwards there is no
  // limit.
  if (box.bottom + box.top - rows.base - rows.mean > (rows.base - rows.mean) / 4) return false;
  // One pixel of difference is allowed at small sizes, where the ratio would give less: 7 against
  // 6 passes, and so does 18 against 16 at a ratio of 1.125.
  const auto is_near = [](int a, int b) { return a <= b + 1 || a <= b * fwx_square_ratio; };
  return is_near(box.height(), box.width()) && is_near(box.width(), box.height()) && result_is_compact(result, groups);
}

bool is_fwx_needed(const CHAR_RESULT& result, char16_t code, bool force, const POLY_REGN& region) {
  const CHOICE* pcc = first_from(PCC, result);
  // No answer or a reject from PCC leaves the character to FWX.
  if (!pcc || force || pcc->codes[0] == kRejectCode) return true;
  if (fwx_tall_letters && is_one_of(code, kTallLetters)) return true;
  if (fwx_percent && code == u'%') return true;
  if (language_group_flags() & kCyrillicLanguages) return true;
  return is_one_of(code, kRoundSigns) && is_round_in_band(result, region.groups);
}

}  // namespace

void classify_blob_with_set(CHAR_RESULT& result, POLY_REGN& region, BlobPass pass, bool force) {
  const SlotRun run = classifier_set_run(result, 0, region);
  const bool asks_csel = pass == BlobPass::all || pass == BlobPass::csel;
  // An earlier reading is kept: CSEL is asked only while the result has no choices at all.
  if (asks_csel && result.choices.empty() && class_mgr()[CSEL].is_on()) {
    classifier_set_ask(CSEL, run);
    set_current_choice(result, first_from(CSEL, result));
  }
  // In a pass for PCC or FWX alone this is what an earlier pass left behind; without one the code
  // is empty and doesn't stop the others.
  const char16_t code = result.current_choice ? result.current_choice->codes[0] : kEmptyCode;
  if (code == kRejectCode && !force) return;
  if (pass == BlobPass::all || pass == BlobPass::pcc) classifier_set_ask(PCC, run);
  if (pass != BlobPass::all && pass != BlobPass::fwx) return;
  // PCC has to go first, since its answer decides whether FWX is needed.
  if (is_fwx_needed(result, code, force, region)) ask_fwx(run);
}

void classify_piece_with_set(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  const SlotRun run = classifier_set_run(result, font_id, region);
  const CHOICE* first = result.choices.front();
  // Choices that begin with a wildcard or an AMBI one don't count as a reading, nor does a result
  // without a current choice.
  const bool is_read = first && first->source != WILDCARD && first->source != AMBI && result.current_choice;
  if (!is_read) {
    if (class_mgr()[CSEL].is_on()) {
      classifier_set_ask(CSEL, run);
      set_current_choice(result, nearest_from(CSEL, result));
    }
    classifier_set_ask(PCC, run);
  }
  // Set before the check for width, so a refused piece counts as classified too, though it gets no
  // further votes and no scores.
  result.flags.set(ResultFlag::classified);
  if (is_refused_as_wide(result)) return;
  if (!result.flags.has(ResultFlag::asked)) ask_fwx(run);
  for (CHOICE_SOURCE source : {GTRUTH, SISITS, STPM, AMM}) classifier_set_ask(source, run);
  // Scoring waits until the last classifier has voted.
  score_result_choices(result, region);
}

void set_result_codes(CHAR_RESULT& result, std::u16string_view codes, POLY_REGN& region) {
  result_clear_choices(result);
  for (CHOICE_SOURCE source : {CSEL, PCC, FWX, AMM}) {
    if (source == PCC && !vorna_uses_pcc) continue;
    CHOICE* vote = choice_new(choice_init_codes(source, 0, codes));
    vote->CSA = vote->AMA = vote->R = 0;
    choice_list_insert(vote, result.choices);
  }
  // The list can't be empty here: CSEL, FWX and AMM get a vote even when PCC is left out.
  set_current_choice(result, result.choices.front());
  result.flags.set(ResultFlag::set_by_hand);
  result.flags.set(ResultFlag::classified);
  score_result_choices(result, region);
  constexpr int kSetByHand = 3;
  // The votes are scored before they are combined, and the result as a whole comes last.
  combine_result_choices(result, 0, kSetByHand, region);
  score_result(result, region);
}

void reclassify_with_pcc_sisits(CHAR_RESULT& result, POLY_REGN& region) {
  const SlotRun run = classifier_set_run(result, 0, region);
  // Only votes are added here; the scores aren't brought up to date.
  for (CHOICE_SOURCE source : {PCC, SISITS}) classifier_set_ask(source, run);
}

void classify_result_watched(CHAR_RESULT& result, POLY_REGN& region) {
  // The flag stays in the slots after the return, until the debug flags are set again.
  classifier_set_set_debug_flags(kWatchFlag);
  const SlotRun run = classifier_set_run(result, 0, region);
  for (CHOICE_SOURCE source : {STPM, AMM, CSEL, PCC, SISITS, FWX}) classifier_set_ask(source, run);
  score_result_choices(result, region, true);
}

bool pclass_has_answer(CHAR_RESULT& result, POLY_REGN& region) {
  constexpr int kFarthest = 124;
  if (!class_mgr()[GTRUTH].loaded()) return false;
  // The slot is run directly, without the check for being on that `classifier_set_ask` makes, and
  // its votes stay in the result.
  classify_with_slot(class_mgr()[GTRUTH], classifier_set_run(result, 0, region));
  for (const CHOICE* choice : result.choices) {
    // Even a reject counts as an answer if its distance is below 124.
    if (choice->source == GTRUTH && (choice->codes[0] != kRejectCode || choice->D < kFarthest)) return true;
  }
  return false;
}

}  // namespace tevk
