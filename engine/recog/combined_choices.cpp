/*
 * Goes over the current words of a region three times, each pass ending for the whole region
 * before the next begins. Results without choices are classified first, then choices are combined
 * and confusable ones resolved, and last the results are scored. The order matters because
 * combining needs the choices that the first pass may add.
 */
#include "engine/recog/combined_choices.h"

#include "engine/model/words/word_letters.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/confusable_choices.h"
#include "engine/recog/choices/context_costs.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/classification.h"
#include "engine/recog/region_pass.h"
#include "engine/recog/words/word_walks.h"

namespace tevk {
namespace {

/// Reads characters that stand in other rows than when they were read.
void read_again(CHAR_RESULT& result, POLY_REGN& region) {
  // A result set by hand is left alone even when it has no choices.
  if (!result.choices.empty() || result.flags.has(ResultFlag::set_by_hand)) return;
  result.flags.clear(ResultFlag::asked);
  classify_blob_with_set(result, region, BlobPass::all);
}

void combine_region(POLY_REGN& region) {
  for_current_words(region, [&](const WORD_ARC& word) {
    for_word_results(word, region, [&](CHAR_RESULT& result) { read_again(result, region); });
  });
  // The font at the word's start serves for all its results.
  for_current_words(region, [&](const WORD_ARC& word) {
    const auto font = static_cast<int>(word.start->font);
    for_word_results(word, region, [&](CHAR_RESULT& result) {
      combine_result_choices(result, font, result_kind_class(result, region.groups), region);
      resolve_confusable_choices(result, &word, font, region);
    });
  });
  // Characters are scored by the choices of their neighbours too.
  for_current_words(region, [&](const WORD_ARC& word) {
    for_word_results(word, region, [&](CHAR_RESULT& result) { score_result(result, region); });
  });
}

}  // namespace

void setup_combination_choices(const ISLIST<POLY_REGN>& regions) {
  pass_over_regions(regions, {.start = 25, .span = 5}, combine_region);
}

}  // namespace tevk
