/*
 * Sorts the groups of regions into text lines by way of RowBands, one step at a time for all
 * regions, since a region that tells no skew of its own has to wait for the mean of the others.
 * That mean also goes back to the caller as the page's slope. The census stands apart: it passes
 * each region's groups through a LINE_FINDER and keeps the heights found in the region's blocking
 * record.
 */
#include "engine/blocking/text_lines/band_assignment.h"

#include <memory>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "engine/blocking/text_lines/row_bands.h"
#include "engine/model/regions/region.h"
#include "engine/params/blocking.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"

namespace tevk {

void region_height_census(const ISLIST<POLY_REGN>& regions, int resolution) {
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    BK_REGN& bk_regn = blocking_of(*region);
    LINE_FINDER finder(region->box, resolution);
    bk_regn.size_hint = finder.fill(region->groups);
    bk_regn.min_height = finder.min_height;
    if (line_finder_mode) finder.merge_parts();
    finder.output(region->groups);
  }
}

double find_region_skew_lines(const ISLIST<POLY_REGN>& regions, int resolution) {
  struct BandedRegion {
    POLY_REGN& region;
    BK_REGN& figures;
    std::unique_ptr<RowBands> bands;
  };
  std::vector<BandedRegion> all;
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    all.push_back({*region, blocking_of(*region), std::make_unique<RowBands>(*region, resolution)});
  }
  announce_step(3, "Filter Clumps", "Assign1");
  double skews = 0, weights = 0;
  for (BandedRegion& one : all) {
    const auto [skew, weight] = one.bands->estimate_skew();
    // A weight below 1 is too little to go by: kUnsetFit marks the region for the second loop,
    // which gives it the page's skew.
    one.figures.skew = weight >= 1 ? skew : kUnsetFit;
    if (weight < 1) continue;
    skews += weight * skew;
    weights += weight;
  }
  announce_step(3, "Assign1", "Page Skew");
  // Mean by weight: skews of 0.02 with weight 30 and 0.05 with weight 10 give 1.1 / 40 = 0.0275.
  // Where no region tells a skew, the page counts as level.
  const double page_skew = weights > 0 ? skews / weights : 0;
  for (BandedRegion& one : all) {
    if (one.figures.skew != kUnsetFit) continue;
    one.figures.skew = page_skew;
    one.bands->apply_skew(page_skew);
  }
  announce_step(3, "Page Skew", "Split'n'merge");
  for (BandedRegion& one : all) one.figures.split_count = one.bands->split_and_merge();
  announce_step(3, "Split", "Assign2");
  for (BandedRegion& one : all) one.bands->assign_rest(one.figures.skew);
  if (const auto window = blocking_display_linefinder ? open_debug_image_window("line finder") : nullptr) {
    for (const BandedRegion& one : all) one.bands->draw_line_finder(*window);
    window->update();
  }
  announce_step(3, "Assign2", "Output");
  for (BandedRegion& one : all) {
    one.bands->output();
    measure_line_spacing_linear(one.figures, one.region);
  }
  return page_skew;
}

}  // namespace tevk
