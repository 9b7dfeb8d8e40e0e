/*
 * Settles the choices of all characters, region by region, in two passes: first each result's
 * choices are combined and confusable ones resolved, then the results are scored. Cancelling is
 * checked before each region, and the region's language is set before its choices are touched.
 */
#include "engine/face/combined_choices.h"

#include "engine/face/region_language.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/model/run_state.h"
#include "engine/recog/choice_combination.h"
#include "engine/recog/costs.h"

namespace tevk {
namespace {

template <class Visit>
void for_characters(const POLY_REGN& region, Visit visit) {
  for (const CHAR_GROUP* group : region.groups) {
    // Spaces are skipped here, though the progress count includes them.
    if (group->space_kind != BreakKind::none) continue;
    for (CHAR_RESULT* result : group->starting_results) visit(*result);
  }
}

void combine_region(POLY_REGN& region) {
  constexpr int kNoFont = 0;
  for_characters(region, [&](CHAR_RESULT& result) {
    combine_result_choices(result, kNoFont, result_kind_class(result, region.groups), region);
    resolve_confusable_choices(result, nullptr, kNoFont, region);
  });
  // Characters are scored by the choices of their neighbours too.
  for_characters(region, [&](CHAR_RESULT& result) { score_result(result, region); });
}

}  // namespace

void setup_combination_choices(const ISLIST<POLY_REGN>& regions) {
  constexpr int kStart = 25, kSpan = 5;  // percent
  std::size_t total = 0, done = 0;
  for (const POLY_REGN* region : regions) total += region->groups.size();
  for (POLY_REGN* region : regions) {
    end_if_cancelled();
    use_region_language(*region);
    combine_region(*region);
    done += region->groups.size();
    // Progress runs from 25 to 30 by groups, not regions: with 100 of 200 groups done it is 25 + 5
    // * 100 / 200 = 27. The check keeps regions without groups from dividing by zero.
    if (total > 0) report_progress(kStart + static_cast<int>(kSpan * done / total));
  }
}

}  // namespace tevk
