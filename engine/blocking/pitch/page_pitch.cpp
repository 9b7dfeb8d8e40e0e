#include "engine/blocking/pitch/page_pitch.h"

#include <algorithm>

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/region_pitch.h"
#include "engine/blocking/pitch/rhythm.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

bool is_fixed(PitchClass pitch) { return pitch == PitchClass::fixed || pitch == PitchClass::surely_fixed; }
bool is_proportional(PitchClass pitch) {
  return pitch == PitchClass::proportional || pitch == PitchClass::surely_proportional;
}

int x_height_of(const DLIST<TEXT_SIZE>& sizes, const POLY_REGN& region) {
  const TEXT_SIZE* size = sizes.front();
  return size ? trunc_plus_half(size->x_height) : static_cast<int>(region.x_height);
}
int x_height_of(const POLY_REGN& region) {
  const TEXT_LINE* line = region.text_lines.front();
  return x_height_of(line ? bk_line_of(*line)->line_sizes : blocking_of(region).sizes, region);
}

class PageVote {
 public:
  explicit PageVote(const std::vector<POLY_REGN*>& regions) : regions_(regions) {
    int pitch = 0, x_height = 0;
    for (const POLY_REGN* region : regions) {
      pitch = std::max(pitch, region->pitch);
      x_height = std::max(x_height, x_height_of(*region));
    }
    pitches_.set_min_max(0, pitch + 1);
    proportional_.set_min_max(0, x_height + 1);
  }

  /// A pitch that others have may show that a region has it too.
  void try_common_pitches() const {
    HISTOGRAM common(pitches_.lowest(), pitches_.highest());
    for (const POLY_REGN* region : regions_) {
      const BK_REGN& figures = blocking_of(*region);
      if (is_fixed(figures.pitch_class)) common.add(region->pitch, figures.cell_count);
    }
    if (common.total_count() == 0) return;
    for (POLY_REGN* region : regions_) {
      if (is_proportional(blocking_of(*region).pitch_class)) try_pitches(*region, common);
    }
  }

  void count() {
    constexpr int kSureWeight = 10;
    for (const POLY_REGN* region : regions_) {
      const BK_REGN& figures = blocking_of(*region);
      const bool is_sure = figures.pitch_class > PitchClass::proportional;
      const int weight = is_sure ? kSureWeight * figures.cell_count : figures.cell_count;
      if (is_fixed(figures.pitch_class)) pitches_.add(region->pitch, weight);
      if (is_proportional(figures.pitch_class)) proportional_.add(x_height_of(*region), weight);
    }
  }

  PitchClass decide(const POLY_REGN& region) const {
    const PitchClass own = blocking_of(region).pitch_class;
    if (own > PitchClass::proportional) return own;
    const int x_height = x_height_of(region);
    const int fixed = pitches_.range_count(region.pitch - 1, region.pitch + 1);
    const int proportional = proportional_.range_count(x_height - 1, x_height + 1);
    return fixed > proportional ? PitchClass::fixed : PitchClass::proportional;
  }

 private:
  static void try_pitches(POLY_REGN& region, const HISTOGRAM& common) {
    constexpr int kLeastPitch = 3;
    BK_REGN& figures = blocking_of(region);
    const double own = figures.pitch;
    const int rounded = region.pitch;
    bool was_tried = false;
    for (int mode = common.next_mode(HISTOGRAM::kNoMode); mode != HISTOGRAM::kNoMode; mode = common.next_mode(mode)) {
      if (mode == rounded || mode < kLeastPitch) continue;
      was_tried = true;
      figures.pitch = mode;
      measure_region_pitch(region);
      const bool fits_well = figures.pitch_class == PitchClass::undecided && figures.grid_share == 0;
      if (is_fixed(figures.pitch_class) || fits_well) return;
    }
    if (!was_tried) return;
    figures.pitch = own;
    region.pitch = rounded;
    if (own > kLeastPitch - 1) measure_region_pitch(region);
  }

  const std::vector<POLY_REGN*>& regions_;
  HISTOGRAM pitches_;       // of regions with a fixed one
  HISTOGRAM proportional_;  // x-heights of the others
};

void mark_region(POLY_REGN& region, bool has_fixed_pitch) {
  constexpr double kSameHeight = 1.15;
  region.set_flags(RegionFlag::fixed_pitch, has_fixed_pitch);
  const int x_height = x_height_of(region);
  for (TEXT_LINE* line : region.text_lines) {
    const int pitch = has_fixed_pitch ? pitch_of_line(*line, region) : 0;
    line->flags.set(TextLineFlag::fixed_pitch, pitch > 0);
    if (!has_fixed_pitch) continue;
    if (pitch > 0) line->pitch = pitch;
    BK_LINE& bk_line = *bk_line_of(*line);
    const bool fits =
        pitch == region.pitch && approximately_equal_double(line_size(bk_line).x_height, x_height, kSameHeight);
    if (!fits) bk_line.pitch_gaps.clear();
  }
}

}  // namespace

void decide_pitch_regions(const std::vector<POLY_REGN*>& regions) {
  PageVote vote(regions);
  vote.try_common_pitches();
  vote.count();
  for (POLY_REGN* region : regions) {
    const PitchClass decided = vote.decide(*region);
    blocking_of(*region).page_pitch_class = decided;
    mark_region(*region, is_fixed(decided));
  }
}

}  // namespace tevk
