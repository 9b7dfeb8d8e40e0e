/*
 * Puts the letters of the box file in the place of what was read and then reads the regions again.
 * The groups are first cut and joined to fit the letters and get their codes; after a dump, the
 * other choices of these results are dropped, and classification and refinement follow. Without
 * known letters, nothing but the first dump is done. The cuts come from the chopper registry, so
 * the known letter chopper has to be entered beforehand.
 */
#include "tools/cgtest/known_letter_pass.h"

#include "engine/chop/chopper.h"
#include "engine/face/result_dumps.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/params/accuracy.h"
#include "engine/recog/classification.h"
#include "engine/recog/words/choice_marks.h"
#include "host/base/host_parameters.h"
#include "host/base/log.h"
#include "tools/cgtest/known_letter_plugins.h"
#include "tools/cgtest/known_letter_refine.h"
#include "tools/cgtest/result_page.h"
#include "tools/cgtest/words/reference_marks.h"

namespace tevk {
namespace {

constexpr StepLog log_step{LogModule::trace, "postcore"};

/// The known letter that holds the middle of a group; null for none.
const XY_RECORD* letter_under(const CHAR_GROUP& group) {
  for (const XY_RECORD* letter : box_file_letters().overlapping(group.box)) {
    // The middle decides, not the overlap, so a group that reaches into a neighbouring letter
    // still goes to its own. If letter boxes overlap there, the first one found wins.
    if (letter->box().contains(group.box.centre())) return letter;
  }
  return nullptr;
}

/// Cuts off what lies beside the letter: it follows the group.
void cut_at_letter(CHAR_GROUP& group, const XY_RECORD& letter, POLY_REGN& region) {
  constexpr int kTolerance = 2;  // pixels
  const CHOPPER& chopper = chopper_registry()[kKnownLetterChop];
  CHAR_RESULT* const cell = result_list_find_single(group.starting_results);
  // A group has to be more than 4 pixels wider than its letter: for a letter of 20 pixels, 24 stay
  // whole and 25 are cut. Without a single result or an entered chopper there is no cut either.
  if (!cell || !chopper.image_cut || group.box.width() <= letter.box().width() + 2 * kTolerance) return;
  const auto cut =
      chopper.image_cut({*cell, region.groups, region.pitch}, result_render(*cell, region.groups, {1, 1, 1, 1}));
  if (cut) group_cut_outline(&group, {cut->start, cut->vector, cut->side}, &region.groups, region);
}

/// Gives the results that are known letters their codes.
void match_known_letters(POLY_REGN& region) {
  for (CHAR_GROUP *group = region.groups.front(), *end; group; group = end) {
    end = region.groups.next_of(group);
    if (is_space(*group)) {
      // Marked as known too, so that the dump of reference results includes the spaces.
      if (CHAR_RESULT* space = group->starting_results.front()) space->flags.set(ResultFlag::reference);
      continue;
    }
    if (const XY_RECORD* letter = letter_under(*group)) cut_at_letter(*group, *letter, region);
    // Looked up again because a cut changes the group and may move its middle.
    const XY_RECORD* const letter = letter_under(*group);
    // A cut puts a new group behind this one, so the former successor is out of date. From here,
    // groups under the same letter are taken in up to a space, such as a separate dot and stem of
    // an i.
    end = region.groups.next_of(group);
    while (letter && end && !is_space(*end) && letter_under(*end) == letter) end = region.groups.next_of(end);
    CHAR_RESULT* cell = result_over(*group, end);
    if (!cell) cell = result_make_span(group, end, region.groups, false);
    const std::u16string codes = cell && letter ? known_letter_codes(*cell) : std::u16string();
    // A piece that matches no letter comes back as kRejectCode and gets no reference choice.
    if (!codes.empty() && codes[0] > kRejectCode) add_reference_choice(*cell, codes);
  }
}

/// A known letter is nothing but what the box file tells, as if every classifier had read it. The rest stays.
void forget_other_choices(POLY_REGN& region) {
  for (CHAR_GROUP* group : region.groups) {
    for (CHAR_RESULT* result : group->starting_results) {
      // Holds a copy, so the codes stay valid while the result's choices are changed below. If
      // there are several reference choices, the last one counts.
      std::u16string codes;
      for (const CHOICE* choice : result->choices) {
        if (choice->source == CHOICE_SOURCE::GTRUTH) codes = choice_codes(*choice);
      }
      if (codes.empty()) continue;
      set_result_codes(*result, codes, region);
      add_reference_choice(*result, codes);
    }
  }
}

void write_dumps(const ISLIST<POLY_REGN>& regions, const std::string& chosen, const std::string& known) {
  // Marks from an earlier dump would mix with the present ones, so they are cleared first.
  clear_choice_marks(regions);
  mark_chosen_choices(regions);
  for (const auto& [flag, name] : {std::pair(ResultFlag::chosen, chosen), {ResultFlag::reference, known}}) {
    // With "page" in arg_o, the first dump writes page.pxy.xy for the chosen results and
    // page.ppath.xy for the known ones.
    const std::string path = arg_o.text() + name;
    collect_word_results(path + ".xy", regions, {.results = flag, .choices = ChoiceFlag::chosen});
    if (teeout_txt) write_choice_text(path + ".txt", regions, {.results = flag, .choices = ChoiceFlag::chosen});
  }
}

}  // namespace

void run_postcore_test(const ISLIST<POLY_REGN>& regions) {
  log_step("Starting postcore!");
  const bool knows_letters = !box_file_letters().is_empty();
  if (!knows_letters) log_step("Warning:running make_pxy groups with no pxy data!");
  for (POLY_REGN* region : regions) {
    if (knows_letters) match_known_letters(*region);
  }
  // Has to come before forget_other_choices, which replaces what was read for the known letters.
  if (!arg_o.empty()) write_dumps(regions, ".pxy", ".ppath");
  if (!knows_letters) return;
  for (POLY_REGN* region : regions) forget_other_choices(*region);
  log_step("Starting redict!");
  refresh_regions(regions);
  if (!arg_o.empty()) write_dumps(regions, ".pxynclass", ".cheat");
  log_step("Starting reclassify!");
  // Refinement weighs other groupings against the scores of the present results, so the region is
  // read again first.
  for (POLY_REGN* region : regions) {
    classify_again(*region);
    known_letter_refine(*region);
  }
  refresh_regions(regions);
  log_step("Ending postcore!");
}

}  // namespace tevk
