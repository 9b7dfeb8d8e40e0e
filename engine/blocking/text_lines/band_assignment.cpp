#include "engine/blocking/text_lines/band_assignment.h"

#include <memory>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "engine/blocking/text_lines/row_bands.h"
#include "engine/model/regions/region.h"
#include "engine/run/stage.h"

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
  std::vector<std::unique_ptr<RowBands>> all;
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    all.push_back(std::make_unique<RowBands>(*region, resolution));
  }
  announce_step(3, "Filter Clumps", "Assign1");
  double skews = 0, weights = 0;
  std::size_t i = 0;
  for (const POLY_REGN* region : regions) {
    double weight = 0;
    const double skew = all[i++]->estimate_skew(weight);
    blocking_of(*region).skew = weight >= 1 ? skew : kUnsetFit;
    if (weight < 1) continue;
    skews += weight * skew;
    weights += weight;
  }
  announce_step(3, "Assign1", "Page Skew");
  const double page_skew = weights > 0 ? skews / weights : 0;
  i = 0;
  for (const POLY_REGN* region : regions) {
    RowBands& bands = *all[i++];
    BK_REGN& figures = blocking_of(*region);
    if (figures.skew != kUnsetFit) continue;
    figures.skew = page_skew;
    bands.apply_skew(page_skew);
  }
  announce_step(3, "Page Skew", "Split'n'merge");
  i = 0;
  for (const POLY_REGN* region : regions) blocking_of(*region).split_count = all[i++]->split_and_merge();
  announce_step(3, "Split", "Assign2");
  i = 0;
  for (const POLY_REGN* region : regions) all[i++]->assign_rest(blocking_of(*region).skew);
  announce_step(3, "Assign2", "Output");
  i = 0;
  for (POLY_REGN* region : regions) {
    all[i++]->output();
    measure_line_spacing_linear(blocking_of(*region), *region);
  }
  return page_skew;
}

}  // namespace tevk
