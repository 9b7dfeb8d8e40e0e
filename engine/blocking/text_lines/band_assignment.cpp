#include "engine/blocking/text_lines/band_assignment.h"

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "engine/model/regions/region.h"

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

double find_region_skew_lines(const ISLIST<POLY_REGN>&, int) { return 0; }

}  // namespace tevk
