/*
 * Settles the fonts of the words and then mends what depends on them: compounds, spacing and the
 * matcher's samples. Each mending step has its own switch. Where words change, they are rated
 * again, and the main fonts of the regions are assigned anew, because the earlier assignment rests
 * on the old words.
 */
#include "engine/face/read/font_setup.h"

#include "engine/csel/amm/amm_passes.h"
#include "engine/model/fonts/font_record.h"
#include "engine/params/pipeline.h"
#include "engine/params/recog.h"
#include "engine/recog/fonts/font_size_split.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/spacing/spacing_fixes.h"
#include "engine/recog/words/reranking.h"
#include "engine/recog/words/word_walks.h"
#include "engine/run/stage.h"
#include "host/base/log.h"

namespace tevk {
namespace {

constexpr StepLog log_step{LogModule::core, "vornacore"};

void mark_words(const ISLIST<POLY_REGN>& regions) {
  words_mark_italic(regions);
  words_mark_numeric(regions);
  assign_region_main_fonts(page_fonts(), regions);
}

void mend_spacing(const ISLIST<POLY_REGN>& regions) {
  announce_step(2, "SetupFonts", "Fix spacing");
  // Values up to 2 use the plain method; from 3 on the fonts are used as well.
  if (spacing_font_stats < 3) {
    fix_spacing(regions);
  } else {
    fix_spacing_with_fonts(regions);
  }
  rerate_words_after_fix(regions);
  assign_region_main_fonts(page_fonts(), regions);
}

void remove_ambiguous_samples(const ISLIST<POLY_REGN>& regions) {
  log_step("amm_remove_ambigs...\n");
  amm_remove_ambigs_pass();
  for (POLY_REGN* region : regions) {
    // The language is a global setting, so it must be switched before each region's words are
    // chosen; regions may differ in it.
    set_recognition_language(region->language);
    choose_best_words(*region);
  }
  log_step("ok amm_remove_ambigs\n");
}

}  // namespace

void setup_fonts_stage(const ISLIST<POLY_REGN>& regions) {
  announce_step(2, "Assign3", "Size Split");
  assign_fonts_size_split(regions);
  mark_words(regions);
  if (paws_fix_compounds) {
    announce_step(2, "SetupFonts", "Fix compounds");
    // Without a changed compound the marks from above still hold, and the second round is saved.
    if (fix_compounds(regions)) {
      rerate_words_after_fix(regions);
      mark_words(regions);
    }
  }
  if (paws_fix_spacing) mend_spacing(regions);
  if (amm_remove_ambigs) remove_ambiguous_samples(regions);
}

}  // namespace tevk
