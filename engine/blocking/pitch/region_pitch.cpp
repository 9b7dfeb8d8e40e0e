/*
 * Decides whether a region has a fixed pitch. The grid is laid first, the score is taken from its
 * boundaries, and the class follows from both. A region with too few members, or without a grid,
 * stays undecided, but its rounded pitch is set all the same.
 */
#include "engine/blocking/pitch/region_pitch.h"

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/pitch_grid.h"
#include "engine/blocking/pitch/pitch_score.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// What the region's own cells tell.
PitchClass pitch_class_of(const BK_REGN& figures) {
  constexpr float kMostMisfits = 0.4f;
  const double score = figures.pitch_score;
  const bool has_sizes = figures.sizes.size() >= 2;
  if (figures.grid_share > kMostMisfits || score > 13.5) {
    return has_sizes ? PitchClass::proportional : PitchClass::surely_proportional;
  }
  if (score >= 9.5) return has_sizes ? PitchClass::undecided : PitchClass::proportional;
  // A missing score is -1 and would pass for a very even one further down, so it has to stop here.
  if (figures.grid_rate == 0 || score < 0) return PitchClass::undecided;
  // With 20 cells and a rate of 0.25 the limit is 5, so that a score of 6 leaves the region
  // undecided.
  if (figures.grid_rate < 1 && score > figures.cell_count * figures.grid_rate) return PitchClass::undecided;
  if (score >= 6.5) return has_sizes ? PitchClass::undecided : PitchClass::fixed;
  return has_sizes ? PitchClass::fixed : PitchClass::surely_fixed;
}

}  // namespace

void measure_region_pitch(POLY_REGN& region) {
  constexpr int kFewestMembers = 5;  // besides the dots
  BK_REGN& figures = blocking_of(region);
  figures.pitch_score = -1;
  figures.grid_share = 0;
  figures.run_count = figures.blank_count = 0;
  figures.pitch_class = PitchClass::undecided;
  if (figures.member_count > figures.piece_step_count + kFewestMembers && lay_pitch_grid(region)) {
    figures.pitch_score = pitch_score(region).value_or(-1);
    figures.pitch_class = pitch_class_of(figures);
  }
  region.pitch = trunc_plus_half(figures.pitch);
}

}  // namespace tevk
