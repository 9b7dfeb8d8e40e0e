/*
 * Turns the text regions of a page into measured text lines, and these into outlined regions.
 * run_blocking builds the lines, splits them by size, measures them, tidies the regions, then
 * measures again and looks for fixed pitch. The steps change the region lists of the one
 * BlockingPage in place, so their order matters. Between the large steps it reports progress and
 * looks for a cancel, and a cancelled run returns the same upright answer as a finished one, so a
 * caller has to ask about the cancel itself. make_polygons is the closing step and works on the
 * regions left by the first.
 */
#include "engine/face/locate/blocking_driver.h"

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/block_records.h"
#include "engine/blocking/letter_share.h"
#include "engine/blocking/line_groups.h"
#include "engine/blocking/noise/edge_noise.h"
#include "engine/blocking/noise/noise_lines.h"
#include "engine/blocking/orientation.h"
#include "engine/blocking/outline_smoothing.h"
#include "engine/blocking/pitch/cell_recutting.h"
#include "engine/blocking/pitch/dot_matrix.h"
#include "engine/blocking/pitch/fixed_pitch.h"
#include "engine/blocking/pitch/pitch_split.h"
#include "engine/blocking/sizes/x_heights.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/blocking/text_lines/page_line_pass.h"
#include "engine/blocking/text_lines/skew_lines.h"
#include "engine/blocking/text_underlines.h"
#include "engine/blocking/underline_restore.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/params/pipeline.h"
#include "engine/regions/polygon_stage.h"
#include "engine/regions/region_cleanup.h"
#include "engine/regions/region_tidy.h"
#include "engine/regions/splits/size_split.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/image/image.h"

namespace tevk {
namespace {

INT_THRESHOLD line_repair_level{1};  // 0: never; 2: also before the regions are tidied
INT_THRESHOLD splits_for_pitch{0};   // regions of several text sizes, while their pitch is looked for

constexpr StepLog log_step{LogModule::core, "ccblock"};

/// Reports progress; false when the run is to end.
bool goes_on_at(int percent) {
  // The report comes first, so a cancel raised while it is handled is seen at once.
  report_progress(percent);
  return !run_is_cancelled();
}

// When the orientation isn't asked for, the slope found while assigning lines becomes the page's
// skew. Otherwise auto_orient does the work, and page_lines isn't used.
PageLayout build_lines(BlockingPage& page, SKEW_LINE_SET& page_lines, bool find_orientation) {
  if (!find_orientation) {
    screen_narrow_components(page.text_regions, page.textual_pdf);
    const double slope = assign_lines(page.text_regions, page.image.x_resolution(), {}, &page_lines);
    page.skew = static_cast<float>(slope);
    log_step("Doing make_textlines");
    return PageLayout::upright;
  }
  global_log.trace_point();
  log_step("Doing auto_orient");
  const bool is_landscape = auto_orient(page);
  global_log.trace_point();
  log_step(is_landscape ? "page_orientation=LANDSCAPE" : "page_orientation=PORTRAIT");
  return is_landscape ? PageLayout::landscape : PageLayout::upright;
}

void find_pitch(PitchMode mode, const ISLIST<POLY_REGN>& regions, const BlockingPage& page) {
  detect_fixed_pitch(mode, regions, page.image.x_resolution());
  log_step("Done detect_fixed_pitch");
  // The dot-matrix pass doesn't refit lines; make_line_metrics runs right after it and measures
  // them anyway.
  eggslice_regions(regions, page.slot, mode == PitchMode::all ? LineRefit::yes : LineRefit::no);
}

void find_dot_matrix_print(BlockingPage& page) {
  announce_step(2, "Make Lines", "Detect DM\n-");
  detect_dot_matrix(page.text_regions, page.image.x_resolution());
  find_pitch(PitchMode::dot_matrix, page.text_regions, page);
  log_step("Done eggslice_dot_matrix");
}

/// The letters of a PDF are the cells that dot-matrix print is measured for.
void set_region_member_counts(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    int count = 0;
    // Two lines with 12 and 8 members give the region 20 cells; a region without lines gets 0.
    for (const TEXT_LINE* line : region->text_lines) count += bk_line_of(*line)->member_count;
    blocking_of(*region).cell_count = count;
  }
}

void find_fixed_pitch(BlockingPage& page) {
  if (!splits_for_pitch) {
    find_pitch(PitchMode::all, page.text_regions, page);
    return;
  }
  // The pieces stand in a list of their own while their pitch is looked for, and are merged back
  // afterwards, so the split lasts no longer than this step.
  ISLIST<POLY_REGN> split;
  split_regions_for_pitch(page.text_regions, split);
  find_pitch(PitchMode::all, split, page);
  merge_regions_after_pitch(page.text_regions, split);
}

void repair_and_measure_lines(BlockingPage& page) {
  // The regions are measured again only if the repair reports a change. At level 0 the repair
  // isn't even called.
  if (line_repair_level && repair_lines(page.text_regions) > 0) apply_region_line_metrics(page.text_regions);
}

// Underlines go before the lines are measured, so that they don't weigh in the metrics;
// finish_lines brings them back. A PDF with text has its cells counted in place of the dot-matrix
// search.
void split_and_measure_lines(BlockingPage& page) {
  announce_step(3, "Assign3", "Size Split");
  size_split(page);
  announce_step(3, "Size Split", "Remove UL");
  remove_underlines(page);
  log_step("Done make_textlines");
  if (page.textual_pdf) {
    set_region_member_counts(page.text_regions);
  } else {
    find_dot_matrix_print(page);
  }
  announce_step(2, "Detect DM", "SubLines\nMake Basebox");
  make_line_metrics(page);
  // The region metrics aren't applied again here, because finish_lines measures the lines anew
  // once the regions are tidied.
  if (line_repair_level > 1) repair_lines(page.text_regions);
}

void shape_regions(BlockingPage& page) {
  log_step("Done make_sublines");
  announce_step(3, "Make Xheights", "Remove Noise");
  if (!page.textual_pdf) remove_noise(page);
  // Comes after the noise removal, so x-heights are settled on what that has left.
  settle_region_xheights(page.text_regions, page.text_sizes);
  tidy_regions(page);
  announce_step(2, "RegnTidy", "Sublines2\n-");
}

void finish_lines(BlockingPage& page) {
  // Tidying may have changed the regions since the first measurement, so the earlier metrics can't
  // be kept.
  make_line_metrics(page);
  announce_step(2, "Sublines2", "Restore UL\n-");
  // Has to follow the metrics, or the underlines would count in them. Repair and pitch search then
  // see the lines with their underlines.
  restore_underlines(page);
  announce_step(2, "Restore UL", "Line Repair\n-");
  repair_and_measure_lines(page);
  announce_step(2, "Line Repair", "Detect FP\n-");
  find_fixed_pitch(page);
}

void clean_regions(BlockingPage& page) {
  announce_step(2, "Detect FP", "Regn Clean\nCleanup Small");
  if (page.textual_pdf) return;
  // With legal_pleading set thin regions are kept, here and in make_polygons.
  if (!legal_pleading) remove_thin_regions(page);
  cleanup_small_regions(page);
}

}  // namespace

PageLayout run_blocking(BlockingPage& page, bool find_orientation) {
  SKEW_LINE_SET page_lines;
  find_page_lines(page.text_regions, page.image.x_resolution(), page_lines);
  // A page without regions of either kind ends here, before any progress is reported.
  if (page.text_regions.empty() && page.other_regions.empty()) return PageLayout::upright;

  if (!goes_on_at(0)) return PageLayout::upright;
  const bool finds_turned_text = page.options & page_option::rotated_text;
  // The census is left out for PDFs with text and where turned text is looked for.
  if (!page.textual_pdf && !finds_turned_text) region_component_census(page.text_regions);
  // Nothing is split or measured on a landscape page, and progress stays at 0.
  if (build_lines(page, page_lines, find_orientation) == PageLayout::landscape) return PageLayout::landscape;

  if (!goes_on_at(5)) return PageLayout::upright;
  split_and_measure_lines(page);

  if (!goes_on_at(10)) return PageLayout::upright;
  // Chopping happens here only while the vornacore switch is off; make_polygons tests the same
  // switch before it flattens lines to groups, so the two belong together.
  if (!blocking_run_vectchop_in_vornacore && blocking_run_vectchop) prechop_regions(page.text_regions, page.slot);
  // Chopping was a step of its own, so the cancel is looked for again, without a progress report.
  if (run_is_cancelled()) return PageLayout::upright;
  shape_regions(page);

  if (!goes_on_at(60)) return PageLayout::upright;
  finish_lines(page);

  if (!goes_on_at(80)) return PageLayout::upright;
  clean_regions(page);
  return PageLayout::upright;
}

void make_polygons(BlockingPage& page) {
  trim_and_polygonize_regions(page);
  if (page.pdf_parse) absorb_small_graphics(page);
  announce_step(3, "Make Polygons", "Edge Noise");
  if (!page.textual_pdf) {
    remove_edge_noise(page);
    if (!legal_pleading) remove_thin_regions(page);
    // The same cleanup as in clean_regions, needed again because trimming and the removal of edge
    // noise can leave further small regions.
    cleanup_small_regions(page);
    clean_box_table_regions(page);
  }
  if (!blocking_run_vectchop_in_vornacore) {
    flatten_lines_to_groups(page.text_regions);
  }
  report_progress(100);
}

}  // namespace tevk
