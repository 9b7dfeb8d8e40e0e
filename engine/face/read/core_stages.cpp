/*
 * Drives the reading of a page's text regions through its stages in a fixed order. Lines are first
 * cut and flattened into groups, then the groups are classified, words are searched in repeated
 * sweeps, and fonts and corrections finish the result. The stages share the region list of the
 * context and change it in place. Between them cancellation is checked and each step is announced.
 * A cancelled run leaves by an exception, so neither the time nor the test results are written
 * then.
 */
#include "engine/face/read/core_stages.h"

#include <algorithm>
#include <ctime>

#include "engine/blocking/line_groups.h"
#include "engine/blocking/pitch/cell_recutting.h"
#include "engine/blocking/pitch/fixed_pitch.h"
#include "engine/blocking/pitch/pitch_split.h"
#include "engine/csel/amm/amm_passes.h"
#include "engine/csel/amm/amm_tree.h"
#include "engine/csel/amm/amm_views.h"
#include "engine/debug/ground_truth.h"
#include "engine/face/page_classifier.h"
#include "engine/face/read/font_setup.h"
#include "engine/face/read/postblocking_steps.h"
#include "engine/face/read/precore_passes.h"
#include "engine/face/read/progress_scope.h"
#include "engine/face/read/reclassify.h"
#include "engine/face/read/word_iterations.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/words/word.h"
#include "engine/params/pipeline.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/corrections/bracket_check.h"
#include "engine/recog/corrections/latin_abbreviations.h"
#include "engine/recog/corrections/misread_words.h"
#include "engine/recog/corrections/quote_fixes.h"
#include "engine/recog/corrections/script_and_case.h"
#include "engine/recog/corrections/small_capitals.h"
#include "engine/recog/corrections/tailless_commas.h"
#include "engine/recog/words/choice_marks.h"
#include "engine/recog/words/word_walks.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/host_parameters.h"
#include "host/base/log.h"

namespace tevk {
namespace {

// The adaptive matcher sorts out what it learnt, before the words and after them.
INT_THRESHOLD amm_precore_enable{1};
// Off unless set; it adds the building and showing of the tree between the sweeps and the quote
// fixes.
INT_THRESHOLD amm_tree_enable{0};

constexpr StepLog log_step{LogModule::core, "Vorna"};

void cut_fixed_pitch(PPARSE_CONTEXT& context, const PIXELS& image) {
  ISLIST<POLY_REGN> split;
  // The regions move through a list of their own while pitch is detected and cells are cut; the
  // merge at the end brings them back into the context, which the later stages read.
  split_regions_for_pitch(context.text_regions, split);
  detect_fixed_pitch(PitchMode::all, split, image.x_resolution());
  log_step("Done detect_fixed_pitch");
  eggslice_regions(split, context_classifier_slot(context), LineRefit::yes);
  merge_regions_after_pitch(context.text_regions, split);
}

/// Cuts what are surely several characters, and ends the lines' time as lists of their own.
void turn_lines_into_groups(PPARSE_CONTEXT& context, const PIXELS& image) {
  // Any value but exactly 1 skips the flattening too, not just the cutting.
  if (blocking_run_vectchop_in_vornacore != 1) return;
  if (blocking_run_vectchop) {
    prechop_regions(context.text_regions, context_classifier_slot(context));
    end_if_cancelled();
    if (vornacore_fpmultifix) cut_fixed_pitch(context, image);
  }
  // Also runs when cutting is switched off, since the later stages work on groups instead of
  // lines.
  flatten_lines_to_groups(context.text_regions);
  end_if_cancelled();
}

void run_precore_stages(const ISLIST<POLY_REGN>& regions) {
  announce_step(1, "Postblk", "Precore\nPrecore\n-");
  postblk_pass(regions);
  if (amm_precore_enable) amm_precore_pass();
  // Comes after the matcher's pass and before classification, so the marks reflect what that pass
  // left.
  mark_chosen_cells(regions);
  announce_step(2, "Precore", "Precore Classify\n-");
  precore_classify_pass(regions);
}

void run_word_stages(const ISLIST<POLY_REGN>& regions, int most_sweeps) {
  announce_step(1, "Precore", "Paws\nIterations\nIteration0\n-");
  paws_iterations(regions, most_sweeps);
  if (amm_tree_enable) {
    amm_build_tree();
    amm_show_tree_wait();
  }
  announce_step(2, "Iterations", "Fix QuotesC");
  // Quotes are joined before the words are classified again, so that reclassification meets the
  // joined marks.
  fix_quotes_stage(regions);
  announce_step(2, "Fix QuotesC", "Reclassify");
  reclassify_words(regions);
}

/// Whether the scan was enlarged for reading.
bool is_coarse(const CPage& page) {
  constexpr double kEnlarged = 1.25;
  // A page without a recorded original size counts as coarse, whatever its enlargement.
  const bool is_other_look = page.GetOriginalSize() == I2COORD();  // on scans that are mostly coarse
  // The limit itself isn't coarse: 1.25 gives false, 1.5 gives true.
  return is_other_look || page.enlargement() > kEnlarged;
}

void run_final_stages(const ISLIST<POLY_REGN>& regions, const CPage& page) {
  announce_step(1, "Paws", "Paws2\nSetup Fonts\n-");
  setup_fonts_stage(regions);
  end_if_cancelled();
  correct_misread_words(regions);
  if (is_coarse(page)) correct_thousands_marks(regions);
  correct_commas_of_sentences(regions);
  correct_script_and_case(regions);
  correct_latin_abbreviations(regions);
  // The corrections above may have altered what is chosen, so old marks are dropped before new
  // ones are set; small capitals come after that.
  clear_choice_marks(regions);
  mark_chosen_choices(regions);
  if (runSetSmallcaps) set_small_caps(regions);
  report_progress(100);
  constexpr uint32_t kWordsAreReady = 2;
  set_debug_flag_bits(kWordsAreReady, 0);
  notify_stage_change(0, "Vorna Core Complete", "Continue\n-\n-\n-\n-\n-", StageStop::ct);
  // An empty list takes away the codes set for the classifiers once reading is over; the check of
  // brackets still follows.
  classifier_set_set_code_list({});
  if (runCheckLegalParentheses) check_legal_parentheses(regions);
}

/// Such a page holds specks or a pattern, and each of its thousands of words would be cut and joined in vain.
bool is_hopeless(const ISLIST<POLY_REGN>& regions) {
  constexpr int kManyWords = 2000;
  constexpr double kFewDone = 0.12, kFewLetters = 3.0;  // for each word
  int words = 0, done = 0;
  std::size_t letters = 0;
  for (POLY_REGN* region : regions) {
    for_current_words(*region, [&](const WORD_ARC& word) {
      ++words;
      done += word.flags.has(ArcFlag::done);
      // A word may have no reading at all; it then adds to the words but not to the letters, which
      // makes the page look more hopeless.
      if (!word.words.empty()) letters += word.words.front()->text.size();
    });
  }
  // All three conditions must hold. With 3000 words the page is given up if fewer than 360 are
  // done and fewer than 9000 letters were read; with 2000 words or fewer it never is.
  return words > kManyWords && done < kFewDone * words && static_cast<double>(letters) < kFewLetters * words;
}

void write_test_results(PPARSE_CONTEXT& context) {
  // The tree is saved only if an output name was given, as the file name is built from it; the
  // ground truth test is called regardless.
  if (teeout_co && !arg_o.empty()) save_outline_tree(arg_o.text() + ".co.cg", context.tree);
  run_ground_truth_test(context.tree, context.text_regions);
}

}  // namespace

void run_core_stages(PPARSE_CONTEXT& context, std::span<const LETTER> known_letters, ProgressListener progress) {
  // `std::clock` counts processor time, so time spent waiting isn't fully reflected in the result.
  const std::clock_t start = std::clock();
  notify_stage_change(0, "Vorna Core", "Everything\nPostblk\nPreclassify\nVectchop\n-\n-", StageStop::ct);
  const PIXELS image(context.page.GetImage(kBilevelImage));
  turn_lines_into_groups(context, image);

  // Lives until the function returns, so the stages from here on report through it; the cutting of
  // lines above runs before it exists.
  const ProgressScope scope(progress);
  run_postcore_steps(context.text_regions, context.tree, context.text_sizes, known_letters);
  end_if_cancelled();
  run_precore_stages(context.text_regions);
  // A hopeless page skips only the word stages. It still gets fonts, corrections and the final
  // marks, so callers see a finished run.
  if (!is_hopeless(context.text_regions)) {
    // The context's own limit on sweeps takes precedence over the general parameter.
    run_word_stages(context.text_regions, context.most_sweeps.value_or(paws_max_iterations));
  }
  run_final_stages(context.text_regions, context.page);

  constexpr double kTicksPerSecond = CLOCKS_PER_SEC;
  Info_co_time = static_cast<float>(static_cast<double>(std::clock() - start) / kTicksPerSecond);
  write_test_results(context);
}

}  // namespace tevk
