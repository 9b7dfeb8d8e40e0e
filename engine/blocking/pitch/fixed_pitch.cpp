/*
 * Picks the regions that the mode asks for, estimates and measures a pitch for each, and then
 * decides over all of them together. In dot matrix mode the cell widths must have been measured
 * before; otherwise they are measured here. The decision comes last because regions in doubt are
 * settled by the figures of the others.
 */
#include "engine/blocking/pitch/fixed_pitch.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/cell_widths.h"
#include "engine/blocking/pitch/page_pitch.h"
#include "engine/blocking/pitch/pitch_estimate.h"
#include "engine/blocking/pitch/region_pitch.h"
#include "engine/blocking/pitch/rhythm.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// Keeps the widths in a range that cells can be told apart in.
void bound_cell_widths(BK_REGN& figures) {
  constexpr double kLeast = 2, kLeastLargest = 4;  // pixels
  figures.least_cell_width = std::max(figures.least_cell_width, kLeast);
  figures.largest_cell_width = std::max(figures.largest_cell_width, kLeastLargest);
  // Comes after the least width is raised, so the step it takes over is at least 2.
  if (figures.piece_step < kLeast) figures.piece_step = figures.least_cell_width;
}

}  // namespace

void detect_fixed_pitch(PitchMode mode, const ISLIST<POLY_REGN>& regions, int resolution) {
  std::vector<POLY_REGN*> looked_at;
  for (POLY_REGN* region : regions) {
    if (mode == PitchMode::dot_matrix && !region->test_flags(RegionFlag::dot_matrix)) continue;
    if (mode == PitchMode::all) estimate_cell_widths(*region, resolution);
    bound_cell_widths(blocking_of(*region));
    looked_at.push_back(region);
  }
  for (POLY_REGN* region : looked_at) {
    estimate_pitch(*region);
    measure_region_pitch(*region);
  }
  if (mode == PitchMode::all) follow_rhythms(looked_at);
  decide_pitch_regions(looked_at);
}

}  // namespace tevk
