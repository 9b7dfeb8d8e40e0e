// Gives the regions their outlines: noise goes, text and graphics are trimmed to each other.
#include "engine/regions/polygon_stage.h"

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/boxed_regions.h"
#include "engine/regions/graphics/graphic_absorption.h"
#include "engine/regions/graphics/graphic_merges.h"
#include "engine/regions/graphics/label_absorption.h"
#include "engine/regions/graphics/rule_absorption.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/outlines/region_polygons.h"
#include "engine/regions/outlines/region_trimming.h"
#include "engine/regions/outlines/trimming.h"
#include "engine/regions/region_cleanup.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

// What is repeated until nothing changes: regions are joined and trimmed, so that it ends long before.
constexpr int kMostRounds = 100;

/// A cancelled run ends between two steps.
void announce(const char* finished, const char* next) {
  // The check comes first, so a cancelled run reports no further step.
  end_if_cancelled();
  notify_stage_change(3, finished, next, StageStop::tt);
}

int clean_up(BlockingPage& page) {
  return cleanup_small_regions(page, page.pdf_parse ? CleanupScale::fine : CleanupScale::normal);
}

void drop_noise(ISLIST<POLY_REGN>& regions) {
  const auto is_noise = [](const POLY_REGN& region) {
    return region.region_type == NOISE_REGN && !region.test_flags(RegionFlag::keep);
  };
  // The callback does nothing, so the regions aren't freed by it.
  take_matching(regions, is_noise, [](POLY_REGN*) {});
}

/// Settles which text belongs to graphics; whether that may go on.
bool part_text_and_graphics(BlockingPage& page) {
  announce("Trim Boxes", "Trim Text");
  // A round in which trim_text answers false ends the loop without a retrim.
  for (int round = 0; round < kMostRounds && trim_text(page); ++round) retrim_changed_regions(page);

  announce("Trim Text", "Trim Graphics");
  const bool has_merged = trim_graphics(page);
  if (has_merged) retrim_changed_regions(page);
  const bool has_retyped = retype_boxed_regions(page);
  // New types call for the full pass, while a merge above has only the flagged regions trimmed
  // again.
  if (has_retyped) trim_boxes(page);
  return has_merged || has_retyped;
}

void trim_and_outline(BlockingPage& page) {
  trim_boxes(page);
  // The work is done in the condition; a merge or a new type brings another round.
  for (int round = 0; round < kMostRounds && part_text_and_graphics(page); ++round) continue;
  announce("Trim Text", "Make Polygons");
  build_region_polygons(page);
  announce("Make Polygons", "Trim Regions");
}

}  // namespace

// Works in up to 5 cycles. Cleanup marks noise, and the cycle after it drops that noise before it
// boxes, trims and outlines what is left. Without the rotated_text option it ends after one cycle.
// The joins of graphics follow once, after the last cycle.
void trim_and_polygonize_regions(BlockingPage& page) {
  constexpr int kMostCycles = 5;
  const bool cuts_out_graphics = page.options & page_option::rotated_text;
  clean_up(page);
  for (POLY_REGN* region : page.other_regions) mark_if_crowded(*region);

  for (int cycle = 1; true; ++cycle) {
    drop_noise(page.other_regions);
    announce("Cleanup Small", "Boxup");
    boxup_regions(page);
    announce("Boxup", "Trim Boxes");
    trim_and_outline(page);
    if (!cuts_out_graphics) break;
    // Regions that trim_regions has worked on need new boxes and outlines, so a positive count
    // runs both again.
    for (int round = 0; round < kMostRounds && trim_regions(page) > 0; ++round) trim_and_outline(page);
    // The cycle is tested first, so the fifth one ends without a cleanup whose noise no drop_noise
    // would take out.
    if (cycle == kMostCycles || clean_up(page) == 0) break;
  }

  merge_overlapping_boxes(page);
  if (page.pdf_parse) absorb_rule_lines_into_graphics(page);
  merge_overlapping_graphics(page);
  if (page.pdf_parse) group_graphic_fragments(page);
  join_stacked_graphics(page);
  // Text is marked last, when the joins of the graphics are done.
  mark_text_over_graphics(page);
}

}  // namespace tevk
