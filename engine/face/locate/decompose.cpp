/*
 * Builds the text and other regions of a page from its outlines. The outlines are traced or taken
 * from the caller, cleared of dust, separated from lines and grouped into clumps, and regions are
 * then built and sorted into two lists; the colour path goes through pdf_parse in place of clump
 * search and region building. DecompositionRun carries the input and what is derived from it,
 * while the tree passes through the steps and is changed in place. After the larger steps a cancel
 * ends the run, and the caller then gets empty lists or what they held before.
 */
#include "engine/face/locate/decompose.h"

#include <chrono>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/decomposition_views.h"
#include "engine/decomp/groups/group_marking.h"
#include "engine/decomp/groups/text_marking.h"
#include "engine/decomp/maps/pdf_letter_cells.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/decomp/outlines/drawings.h"
#include "engine/decomp/outlines/dust.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/decomp/outlines/page_frames.h"
#include "engine/decomp/outlines/small_frames.h"
#include "engine/decomp/outlines/small_outlines.h"
#include "engine/decomp/region_building.h"
#include "engine/decomp/region_clip.h"
#include "engine/decomp/region_edits.h"
#include "engine/decomp/watchdog.h"
#include "engine/lines/line_removal.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/outlines/turn_patterns.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/pdf/parse/page_colour.h"
#include "engine/pdf/parse/region_parse.h"
#include "engine/pdf/parse/regular_patterns.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "engine/run/stopwatch.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/page/page.h"

namespace tevk {
namespace {

INT_THRESHOLD time_limit{0};  // of a run, in milliseconds; 0 for none
// When 0, a PDF with text is handled like a page without letters of its own.
INT_THRESHOLD uses_pdf_letters{1};

constexpr StepLog log_step{LogModule::engine, "ccdecomp"};

DecompositionRun start_run(const DecompositionInput& input, const DLIST<POLY_BASE>& tree) {
  DecompositionRun run;
  // Assigns the input part of the run alone; its other fields keep their defaults until they are
  // set below.
  static_cast<DecompositionInput&>(run) = input;
  const CPage* page = input.image->get_cpage();
  if (page && page->GetPageFlag(PageFlag::SkipHintImage)) run.hints = nullptr;
  run.tree = &tree;
  run.sure_text = input.force_sure_text || sts_bSureText;
  run.textual_pdf = uses_pdf_letters && page && page->isTextualPdf();
  return run;
}

void load_outlines(const DecompositionRun& run, DLIST<POLY_BASE>& tree, int page_colour) {
  const PIXELS& image = *run.image;
  if (!run.tree_given) {
    log_step("Load outlines into tree.");
    trace_block_contours(image, tree, run.colour_path);
  }
  dump_outlines(tree, "moutlines.txt");
  show_clumps_window(tree, image);
  // Bilevel pages lose dust, specks and small frames. The colour path skips that, groups children
  // and applies the page colour found at the border.
  if (!run.colour_path) {
    if (run_is_cancelled()) return;
    remove_dust(tree, image);
    remove_specks(tree, image.size());
    return remove_small_frames(tree);
  }
  group_aligned_children(tree);
  apply_page_colour(tree, image, page_colour);
  reduce_large_outlines(tree, image);
}

void separate_lines(const DecompositionRun& run, DLIST<POLY_BASE>& tree) {
  LineSeparation separation;
  // Characters are kept during line removal only where turned text is looked for, and the table
  // form is used on the colour path alone.
  separation.mode.set(RemovalMode::keep_characters, run.finds_rotated_text());
  separation.mode.set(RemovalMode::table_form, run.colour_path);
  separation.unused_lines = run.unused_lines;
  if (!run.tree_given && !run.colour_path) mark_drawings(tree, *run.image);
  for (POLY_BASE* root : tree) {
    // A tree from the caller has to come with depths set and lines separated, as trace_with_lines
    // in the layers code does it. Its text outlines are still marked below.
    if (!run.tree_given) {
      outline_tree_depth(*root);
      if (!root->children.empty()) separate_touching_lines(*run.image, root->children, separation);
    }
    if (!run.colour_path) mark_text_outlines(*root);
  }
}

void find_clump_outlines(const DecompositionRun& run, DLIST<POLY_BASE>& tree) {
  log_step("Find clumps in outline tree.");
  notify_stage_change(2, "Separate Lines", "Find Clumps\nFind Clumps", StageStop::as_before);
  dump_outlines(tree, "moutlines2.txt");
  show_clumps_window(tree, *run.image);
  find_clumps_in_outline_tree(nullptr, tree, *run.image, run.options);
}

void build_page_regions(DecompositionRun& run, DLIST<POLY_BASE>& tree) {
  // Declared outside the branch so that it lives until build_regions returns, since
  // run.pdf_letters is taken from it.
  TTBK_INFO pdf_letters;
  if (run.textual_pdf) {
    // The division rounds down, so a width of ten cells and 3 pixels gives 12 columns: ten full
    // ones, the partial one and a spare.
    pdf_letters.set_size(run.image->x_size() / kCellSize + 2, run.image->y_size() / kCellSize + 2);
    run.pdf_letters = pdf_letters.class_map();
    // The setting is read as bits: 1 shows the letters, 2 their boxes, 3 both.
    if (pparse_PDF_displayletters & 1) show_pdf_letters(*run.image);
    if (pparse_PDF_displayletters & 2) show_pdf_letter_rects(*run.image);
    mark_pdf_letter_cells(*run.image->get_cpage(), run.pdf_letters);
  }
  build_regions(run, tree);
}

void hand_out_regions(const DecompositionRun& run, PageRegions regions) {
  const PIXELS& image = *run.image;
  log_step("Sort and extract regions.");
  POLY_REGN::sort_children_into(regions.tree, regions.text_regions, regions.other_regions, run.force_sure_text);
  // A cancel that arrives during the sort must not hand out a partial result. The lists are
  // emptied without touching the regions, which still hang in the tree.
  if (run_is_cancelled()) {
    regions.text_regions.shallow_clear();
    regions.other_regions.shallow_clear();
    return;
  }
  clip_outline_tree(regions.tree, I2BOX(0, 0, image.x_size(), image.y_size()));
  show_clumps_window(regions.tree, image);
  if (run.tree_given) retype_small_text_regions(regions, image.x_resolution());
  if (!run.colour_path) dissolve_page_frames(regions);

  // Clipping and dissolving frames may have changed the nesting, so the depths are set anew.
  for (POLY_BASE* root : regions.tree) outline_tree_depth(*root);
  for (POLY_REGN* region : regions.text_regions) {
    // The mark bits serve the decomposition alone, and the groups are handed out without them.
    for (CHAR_GROUP* group : region->groups) group_clear_mark_bits(*group);
  }
}

/// A cancelled run ends after its current step and hands out nothing.
void decompose(DecompositionRun& run, PageRegions regions) {
  DLIST<POLY_BASE>& tree = regions.tree;
  log_step("Decomp image.");
  notify_stage_change(0, "Pelktest ready", "AllPP+BK\nAllPParse\nExtract edges\n-", StageStop::tt);

  // The border is sampled on the colour path alone; elsewhere kNoPageColour says that there is no
  // such colour.
  const int page_colour = run.colour_path ? find_border_colour(*run.image) : kNoPageColour;
  load_outlines(run, tree, page_colour);
  // load_outlines may have stopped halfway on a cancel, so the tree can't be used further.
  if (run_is_cancelled()) return;

  if (!_save_outline_tree_in_decomp_image.empty()) save_outline_tree(_save_outline_tree_in_decomp_image.text(), tree);
  if (run.tag_small_outlines) tag_small_outlines(tree);
  log_outline_counts(tree);
  notify_stage_change(2, "Extract edges", "Separate Lines\n-", StageStop::as_before);
  separate_lines(run, tree);
  if (run_is_cancelled()) return;
  if (pparse_display_smoothness) show_debug_clumps(tree, *run.image);

  if (run.colour_path) {
    pdf_parse(tree, *run.image, run.slot, page_colour);
  } else {
    // A given tree already carries its clumps, so marks that the caller has changed aren't found
    // afresh.
    if (!run.tree_given) find_clump_outlines(run, tree);
    if (run_is_cancelled()) return;
    build_page_regions(run, tree);
  }
  if (run_is_cancelled()) return;
  hand_out_regions(run, regions);
  log_step("Done decomp image.");
}

}  // namespace

void decomp_image_entry(const DecompositionInput& input, PageRegions regions) {
  const Stopwatch watch;
  // When the time is up the run is cancelled and ends like one that a user stops. The destructor
  // of the thread requests a stop and joins it, so the timer doesn't outlive this call.
  const std::jthread watchdog = cancel_after(std::chrono::milliseconds(time_limit));

  // An empty tree gets the page outline as its root, so a blank page has one too. A caller's tree
  // is taken as it is.
  if (regions.tree.empty()) make_page_outline(input.image->x_size(), input.image->y_size(), regions.tree);
  DecompositionRun run = start_run(input, regions.tree);
  decompose(run, regions);

  if (time_limit != 0) {
    const int taken = watch.milliseconds();
    // The last figure is the time beyond the limit: 620 against 500 logs 120, and a run that ended
    // early logs a negative number.
    global_log.logger("Returned after %d-%d=%dms", taken, static_cast<int>(time_limit), taken - time_limit);
  }
}

}  // namespace tevk
