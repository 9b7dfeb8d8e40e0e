/*
 * Turns a region's groups into subregions by way of cell maps. The groups are found and classified
 * first, then entered into the maps, and the maps are searched for text and after that for
 * everything else. One `RegionMaps`, taken from the region once the groups are scored, goes
 * through all later stages, so each works on the cells as the previous one left them. Cancelling
 * is polled between the stages, and a cancelled run returns early with whatever has been built by
 * then.
 */
#include "engine/decomp/text_maps.h"

#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/decomposition_views.h"
#include "engine/decomp/find_text.h"
#include "engine/decomp/groups/first_classification.h"
#include "engine/decomp/groups/line_parts.h"
#include "engine/decomp/maps/clean_maps.h"
#include "engine/decomp/maps/compute_maps.h"
#include "engine/decomp/maps/gap_bridging.h"
#include "engine/decomp/maps/map_codes.h"
#include "engine/decomp/maps/page_map_merge.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/decomp/maps/rule_line_cells.h"
#include "engine/decomp/maps/spread_text.h"
#include "engine/decomp/nontext_regions.h"
#include "engine/decomp/outlines/drawings.h"
#include "engine/decomp/pdf_graphics.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"

namespace tevk {
namespace {

/// The viewer's controls that apply while the maps are made.
constexpr uint32_t kMapControls = 0x3E;

void announce(int level, const char* finished, const char* next) {
  notify_stage_change(level, finished, next, StageStop::as_before);
}

void show_state(const DecompositionRun& run, const POLY_REGN& region) {
  if (!imf_MRC_savelayers) return;
  dump_outlines(*run.tree, "moutlines3.txt");
  show_groups(region.groups, *run.image);
}

// Stops at the first group for which the callback answers false; the groups after it are not
// reported.
void hand_on_clumps(const DecompositionRun& run, const DLIST<CHAR_GROUP>& groups) {
  for (const CHAR_GROUP* group : groups) {
    if (!run.on_clump(group->box, group->flags.has(GroupFlag::vertical_text))) return;
  }
}

bool takes_separators(const DecompositionRun& run, const POLY_REGN& region) {
  return !run.separators.is_empty() && region.region_type != CONT_GR_REGN && region.region_type != CONT_TABLE_REGN &&
         region.region_type != CELL_REGN;
}

void score_groups(const DecompositionRun& run, POLY_REGN& region) {
  announce(3, "Find Clumps", "Classify Clumps");
  find_clumps(region.groups, run.slot);
  if (run_is_cancelled()) return;
  announce(3, "Classify Clumps", "Search N'Hood");
  classify_clumps_in_buckets({.box = region.box,
                              .region = &region,
                              .dpi = run.image->y_resolution(),
                              .options = run.options,
                              .force_rotated = run.tree_given},
                             region.groups);
  if (pparse_display_clumps) show_groups(region.groups, *run.image);
}

// Separators go in ahead of the text only when the zones are kept; otherwise they are merged just
// once, after the search for nontext. A textual PDF skips extrapolation and cleaning but still has
// its codes normalised, and its groups get a spreading step of their own.
void make_maps(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  announce(2, "Find Clumps", "Compute Maps\nCompute Maps");
  compute_maps(run, region, region.groups, maps);
  if (takes_separators(run, region) && (run.options & page_option::keep_zones)) {
    merge_page_separators(run.separators, region, maps, MergeStage::before_text);
  }
  announce(3, "Compute Maps", "Extrapolate Seps");
  if (run_is_cancelled()) return;
  if (!run.textual_pdf) {
    extrapolate_separators(maps.classes);
    announce(3, "Extrapolate Seps", "Clean Maps");
    scan_wide_graphic_children(region, maps, run.image->x_resolution());
    clean_maps(run, region.groups, maps);
    if (run_is_cancelled()) return;
  }
  normalise_map_codes(maps.classes);
  announce(2, "Compute Maps", "Spread Text\n-");
  spread_text(region.groups, maps, run.image->x_resolution());
  if (run.textual_pdf) spread_pdf_groups(region.groups, maps);
}

void find_text_regions(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  announce(2, "Spread Text", "Find Text\n-");
  show_state(run, region);
  // Line parts are marked before the text search and only if the image belongs to a page.
  if (CPage* page = run.image->get_cpage()) mark_line_part_clumps(region, *page);
  find_text(run, region, maps);
  announce(2, "Find Text", "Find NonText\n-");
}

// The maps are completed before regions are taken from them: line cells, page separators and
// bridged gaps all have to be in place when `extract_map_regions` runs last.
void find_nontext_regions(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  show_state(run, region);
  mark_line_cells(run, region, maps);
  if (run.textual_pdf) pdf_nontext_cleanup(region, maps);
  if (takes_separators(run, region)) merge_page_separators(run.separators, region, maps, MergeStage::after_nontext);
  show_state(run, region);
  bridge_map_gaps(maps.classes);
  if (run.hints) mark_bridged_ink_cells(maps, *run.hints, run.hint_scale);
  extract_map_regions(run, region, maps);
}

}  // namespace

void compute_text_maps(const DecompositionRun& run, POLY_REGN& region) {
  // A region without groups still goes on if it holds a drawing, since that can yield nontext
  // regions.
  if (region.groups.empty() && !holds_drawing(region)) return;
  score_groups(run, region);
  if (run_is_cancelled()) return;
  // With a clump callback the run ends here: the caller gets the classified groups, and no maps or
  // subregions are made.
  if (run.on_clump) return hand_on_clumps(run, region.groups);

  const RegionMaps maps = maps_of(region);
  set_debug_flag_bits(kMapControls, 0);
  make_maps(run, region, maps);
  // Swaps the arguments of the call before `make_maps` to reverse it. It stands before the cancel
  // check so that a run cancelled while making maps passes through it too.
  set_debug_flag_bits(0, kMapControls);
  if (run_is_cancelled()) return;
  find_text_regions(run, region, maps);
  if (run_is_cancelled()) return;
  find_nontext_regions(run, region, maps);
  if (run_is_cancelled()) return;
  announce(2, "Find NonText", "Type Boxes\n-");
}

}  // namespace tevk
