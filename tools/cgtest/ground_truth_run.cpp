/*
 * Compares a page that was read with its reference text and reports the counts, with pictures of
 * the differences and a second reading on request. plug_in_ground_truth_run hands
 * compare_with_reference over as a callback. That loads the reference, makes a page of the
 * regions, runs the comparison, and then shows, refines and reports in this order. Both pages and
 * the session live for one call.
 */
#include "tools/cgtest/ground_truth_run.h"

#include <string>
#include <utility>

#include "engine/debug/ground_truth.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/regions/region.h"
#include "engine/params/accuracy.h"
#include "engine/params/pipeline.h"
#include "engine/run/stage.h"
#include "host/base/errors.h"
#include "host/base/file_bytes.h"
#include "host/base/host_parameters.h"
#include "host/base/log.h"
#include "host/image/debug_window.h"
#include "tools/cgtest/diff_session.h"
#include "tools/cgtest/known_letter_pass.h"
#include "tools/cgtest/known_letter_refine.h"
#include "tools/cgtest/result_page.h"
#include "tools/cgtest/words/noise_words.h"

namespace tevk {
namespace {

constexpr StepLog log_step{LogModule::trace, "diffall"};

/// Reads the page again without what the reference doesn't know.
void refine(DIFF_SESSION& session, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& regions) {
  mark_noise_words(session.pages());
  log_step("Noise markup complete");
  for (POLY_REGN* region : regions) remove_doubtful_words(*region);
  log_step("Destroy complete");
  for (POLY_REGN* region : regions) classify_again(*region);
  refresh_regions(regions);
  const std::vector<POLY_REGN*>& compared = session.pages().result->regions;
  // The two calls with false and true stand around known_letter_refine, so that the words are
  // marked both before and after it.
  session.words().mark_refinement(compared, false);
  log_step("Refine...");
  for (POLY_REGN* region : regions) known_letter_refine(*region);
  refresh_regions(regions);
  session.words().mark_refinement(compared, true);
  log_step("Classify complete");
  // diffstr_refine_noise alone also leads here, and then there is no name to save under.
  if (!_arg_gt.empty()) save_outline_tree(_arg_gt.text(), tree);
}

/// Draws a picture of the page for each comparison that found errors, with what is wanted above and what was read
/// below.
void show_differences(DIFF_SESSION& session) {
  constexpr std::pair<DiffMode, const char*> kViews[] = {{DiffMode::words, "words that differ"},
                                                         {DiffMode::reading_order, "words in another order"},
                                                         {DiffMode::attributes, "words that look different"},
                                                         {DiffMode::cells, "characters that differ"},
                                                         {DiffMode::chops, "cuts that differ"}};
  for (const auto& [mode, caption] : kViews) {
    // A comparison without shown errors opens no window.
    if (session.comparison(mode).count_shown_errors() == 0) continue;
    // There is no window for the reference, so wanted and read text share this one. If it can't be
    // opened, the view is skipped.
    if (const auto window = open_debug_image_window(caption)) session.draw(mode, *window, nullptr);
  }
}

void report(const std::string& values) {
  // Cuts off the tab that stands before the first value; the file keeps it. The text must not be
  // empty, as substr would throw.
  _Info_diffstr_output_kx = values.substr(1);
  if (!arg_o.empty()) write_text(arg_o.text() + ".gt.ndo", values + '\n');
}

void compare_with_reference(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& regions) {
  // Stands before the test of arg_t because it needs no reference text. It changes the regions, so
  // a comparison that follows sees its outcome.
  if (teeout_cheats) run_postcore_test(regions);
  if (arg_t.empty()) return;
  TEST_PAGE reference, result;
  const NoiseWords noise = _arg_gt.empty() ? NoiseWords::skipped : NoiseWords::taken;
  log_step("Loading gt file");
  if (!load_ground_truth(reference, arg_t.text(), noise)) {
    _kRecSetError(kErrCannotOpenFile, "diffall", __LINE__, "the true text " + arg_t.text() + " can't be read");
    // Leaves without a report, so _Info_diffstr_output_kx keeps its former value.
    return;
  }
  test_page_from_regions(result, regions, noise);
  DIFF_SESSION session;
  session.run_timed_diff(reference, result);
  log_step("Diff complete");
  // Shown before refine changes the regions.
  if (tevk_show_page) show_differences(session);
  if (!_arg_gt.empty() || diffstr_refine_noise) refine(session, tree, regions);
  report(session.values_text());
}

}  // namespace

void plug_in_ground_truth_run() { set_ground_truth_run(compare_with_reference); }

}  // namespace tevk
