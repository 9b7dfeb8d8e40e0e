/*
 * Takes a page context from its image to regions and then to blocks of text lines, with dumps,
 * timings and viewer notices on the way. decompose fills the context's tree and region lists, and
 * block works on the same lists, so the order is fixed. After either step a cancel or a stop from
 * the progress report ends the stage with an error code. Exceptions are turned into codes at the
 * outer function, so callers get an answer in place of a throw.
 */
#include "engine/face/locate/decomp_blocking_stage.h"

#include "engine/face/locate/decompose.h"
#include "engine/face/locate/page_blocking.h"
#include "engine/face/locate/user_zones.h"
#include "engine/face/page_classifier.h"
#include "engine/face/result_dumps.h"
#include "engine/face/viewer/show_page.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/files/tree_text.h"
#include "engine/params/pipeline.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "engine/run/stopwatch.h"
#include "host/base/host_parameters.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"

namespace tevk {
namespace {

constexpr char source[] = "vornafaceB";
constexpr StepLog log_step{LogModule::engine, source};

// The info value is kept in hundredths of a second, the log in seconds: 1234 milliseconds give 123
// and 1.234. The value is set even when the log is off.
void note_time(const Stopwatch& watch, INT_THRESHOLD& info, const char* step, const char* key) {
  const int milliseconds = watch.milliseconds();
  info = milliseconds / 10;
  if (!mng_log_time) return;
  log_text(LogModule::engine, 6, source, __LINE__, "Test file=%s=%s time=%s=%g\n", image_file_path().c_str(), step, key,
           milliseconds / 1000.0);
}

void save_tree(const ARRAY_THRESHOLD& path, const DLIST<POLY_BASE>& tree) {
  if (!path.empty()) save_outline_tree(path.text(), tree);
}

void decompose(PPARSE_CONTEXT& context, CellMap separators) {
  log_step("text_decomp_image...\n");
  save_tree(_save_outline_tree_before_text_decomp, context.tree);

  // A local view, so that switching to the colour image affects the decomposition alone; blocking
  // goes on with context.image.
  PIXELS image = context.image;
  CImage* colour_image = pparse_procpaletteimg ? context.page.GetImage(kColourImage) : nullptr;
  // The switch needs both the parameter and a colour image with a palette; otherwise the context's
  // image stays in use.
  if (colour_image && colour_image->IsPalette()) image.assign(colour_image);

  DecompositionInput input;
  input.image = &image;
  input.separators = separators;
  input.slot = context_classifier_slot(context);
  input.unused_lines = &context.unused_lines;
  input.options = context.options;
  input.tag_small_outlines = context.filling_method == FillingMethod::DotMatrix;
  input.force_sure_text = context.descriptor & kSureText;
  const Stopwatch watch;
  decomp_image_entry(input, {context.tree, context.text_regions, context.other_regions});
  note_time(watch, Info_DecompositionTime, "Decomp", "pp_time");
  save_tree(_save_outline_tree_after_text_decomp, context.tree);
  show_page(&context.page, "Decomp");
  if (teeout_pp && !arg_o.empty()) collect_first_choices(arg_o.text() + ".pp.xy", context.text_regions);
}

void block(PPARSE_CONTEXT& context) {
  log_step("blocking...\n");
  BlockingPage page = blocking_page(context, context.image);
  page.slot = context_classifier_slot(context);
  page.options = context.options;
  page.sure_text = context.descriptor & kSureText;
  // The limit comes from a global setting and not from the context.
  page.max_line_count = max_line_count_hint;
  const Stopwatch watch;
  block_page(page);
  note_time(watch, Info_RecBlockingTime, "Blocking", "bk_time");

  save_tree(_save_outline_tree_after_blocking, context.tree);
  if (!_save_outline_tree.empty()) {
    write_polygon_file(_save_outline_tree.text(), context.tree, nullptr, context.image.x_resolution());
  }
  show_page(&context.page, "Blocking");
  log_step("ok blocking\n");
  if (teeout_bk && !arg_o.empty()) collect_word_results(arg_o.text() + ".bk.xy", context.text_regions);
}

StageAnswer run_stage(PPARSE_CONTEXT& context, CellMap separators) {
  decompose(context, separators);
  // A cancel is answered with its own code before progress is reported, while a stop from the
  // report passes on the listener's code. Blocking isn't begun in either case.
  if (run_is_cancelled()) return {kErrCoreStopped};
  if (RECERR stop = context.report_percent(50)) return {stop};

  block(context);
  if (run_is_cancelled()) return {kErrCoreStopped};
  if (RECERR stop = context.report_percent(75)) return {stop};

  if (context.page.isTextualPdf()) {
    log_step("Validate gridded table...\n");
    // Needs the other_regions as blocking leaves them, so it can't move before that step.
    validate_table_zones(context.page, context.other_regions);
    log_step("OK Validate gridded table\n");
  }
  // The question about another run is asked only when both steps went through; earlier exits leave
  // run_again false.
  return {0, ask_for_restart()};
}

}  // namespace

bool ask_for_restart() {
  constexpr char kNextStages[] = "Continue\nAllPParse\nExtract edges\n-";
  return notify_stage_change(0, "Pelktest done...Restart?", kNextStages, StageStop::tt) != 0;
}

StageAnswer decompose_and_block(PPARSE_CONTEXT& context, CellMap separators) {
  try {
    return run_stage(context, separators);
  } catch (...) {
    const RECERR error = code_of_exception(source, __LINE__);
    log_step("blocking: GPFAULT\n");
    // Out of memory keeps its code so that a caller can tell it apart; other exceptions become
    // kErrUnexpected.
    return {error == kErrOutOfMemory ? error : kErrUnexpected};
  }
}

}  // namespace tevk
