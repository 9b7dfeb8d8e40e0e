/*
 * Settles which regions have a fixed pitch, once each has a pitch and a class of its own. PageVote
 * first tries the pitches of fixed regions on proportional ones, then counts the classes as they
 * stand after that, and lets regions that aren't sure follow the heavier side. With
 * votes_over_page at 0, DirectVote marks regions from their raw figures instead, though the page's
 * verdict is still recorded. Either way mark_region carries the result to the region and its
 * lines.
 */
#include "engine/blocking/pitch/page_pitch.h"

#include <algorithm>
#include <cmath>

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/region_pitch.h"
#include "engine/blocking/pitch/rhythm.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/regions/region.h"
#include "engine/run/debug_log.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

INT_THRESHOLD votes_over_page{1};  // 0: each region decides by itself, and asks the others only when in doubt

bool is_fixed(PitchClass pitch) { return pitch == PitchClass::fixed || pitch == PitchClass::surely_fixed; }
bool is_proportional(PitchClass pitch) {
  return pitch == PitchClass::proportional || pitch == PitchClass::surely_proportional;
}

// The first size is taken for the whole list; without one, the region's own x-height stands in.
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
    // Filled before any trial, so a region that turns fixed by a trial doesn't add its pitch to
    // those tried on the next.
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
      // Relies on the order of the enum, where the sure classes come after proportional. A sure
      // region of 12 cells weighs 120, an unsure one 12, and an undecided one votes for neither
      // side.
      const bool is_sure = figures.pitch_class > PitchClass::proportional;
      const int weight = is_sure ? kSureWeight * figures.cell_count : figures.cell_count;
      if (is_fixed(figures.pitch_class)) pitches_.add(region->pitch, weight);
      if (is_proportional(figures.pitch_class)) proportional_.add(x_height_of(*region), weight);
    }
  }

  PitchClass decide(const POLY_REGN& region) const {
    const PitchClass own = blocking_of(region).pitch_class;
    if (own > PitchClass::proportional) return own;
    // The two sides are matched differently, by pitch and by x-height, each within 1 pixel. A tie,
    // such as no votes on either side, goes to proportional.
    return fixed_like(region) > proportional_like(region) ? PitchClass::fixed : PitchClass::proportional;
  }

  /// What the vote was, beside what the reference file tells.
  void log_region_pitch_bins() const {
    if (!debug_log_is_on()) return;
    for (const POLY_REGN* region : regions_) {
      const std::optional<TruthPitch> truth = truth_pitch_verdict(*region);
      if (!truth) continue;
      debug_log_line("pitch %d: %d fixed, %d proportional; true pitch %d: %d\n", region->pitch, fixed_like(*region),
                     proportional_like(*region), truth->pitch, truth->verdict);
    }
  }

 private:
  /// The weight of regions of about the same pitch, and of proportional ones of about the same height.
  int fixed_like(const POLY_REGN& region) const { return pitches_.range_count(region.pitch - 1, region.pitch + 1); }
  int proportional_like(const POLY_REGN& region) const {
    const int x_height = x_height_of(region);
    return proportional_.range_count(x_height - 1, x_height + 1);
  }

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
      // A region that is still undecided keeps the tried pitch too, if not a single run or gap
      // speaks against it.
      const bool fits_well = figures.pitch_class == PitchClass::undecided && figures.grid_share == 0;
      if (is_fixed(figures.pitch_class) || fits_well) return;
    }
    if (!was_tried) return;
    // No trial fitted, so the region gets its own pitch back. Where that is above 2, measuring
    // again replaces the figures that the last trial left behind.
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
    // The boundaries were laid at one pitch for the whole region, so they don't hold for a line
    // with another pitch or letters of another height.
    if (!fits) bk_line.pitch_gaps.clear();
  }
}

/// Regions whose figures agree decide by themselves; the others do as most regions of their pitch.
class DirectVote {
 public:
  explicit DirectVote(const std::vector<POLY_REGN*>& regions) : regions_(regions) {
    double widest = 0;
    for (const POLY_REGN* region : regions) widest = std::max(widest, blocking_of(*region).largest_cell_width);
    for (HISTOGRAM* votes : {&fixed_, &proportional_}) votes->set_min_max(0, static_cast<int>(std::ceil(widest)));
    for (const POLY_REGN* region : regions) count(*region, blocking_of(*region));
    // With no votes at all, this single one tips the comparison in decide towards fixed. It needs
    // at least one region, which the caller checks.
    if (fixed_.total_count() == 0 && proportional_.total_count() == 0) fixed_.add(regions.back()->pitch);
  }

  void mark_regions() const {
    for (POLY_REGN* region : regions_) {
      if (decide(*region, blocking_of(*region))) mark_region(*region, true);
    }
  }

 private:
  static bool is_even(const BK_REGN& figures) { return figures.pitch_score < 4.5; }
  static bool is_clear(const BK_REGN& figures) {
    // Clear when score and grid agree: a score of 3 with a share of 0.2 is clearly fixed, 6 with
    // 0.7 clearly proportional, but 3 with 0.7 is in doubt. A score of -1 is never clear.
    return figures.pitch_score > -1 && (figures.grid_share < 0.5) == is_even(figures);
  }

  void count(const POLY_REGN& region, const BK_REGN& figures) {
    if (is_clear(figures)) {
      (is_even(figures) ? fixed_ : proportional_).add(region.pitch, 2 * figures.run_count);
      return;
    }
    const double periodicity = figures.periodicity == 10 ? -17 : figures.periodicity;
    const double score = figures.pitch_score == -1 ? 100 : figures.pitch_score;
    // Below 0 means fixed. For a periodicity of 0.55, a score of 5 and a share of 0.1 the terms
    // are -0.0825, -0.04 and -0.6035, which makes fixed; a share of 0.4 turns the last into 1.5265
    // and the region votes proportional.
    const double doubt = (periodicity - 1.05) * 0.165 + (score - 9) * 0.01 + (figures.grid_share - 0.185) * 7.1;
    if (doubt < 0) {
      fixed_.add(region.pitch, figures.blank_count);
    } else {
      proportional_.add(region.pitch, figures.run_count);
    }
  }

  bool decide(const POLY_REGN& region, const BK_REGN& figures) const {
    if (is_clear(figures)) return is_even(figures);
    // Blank cells and no misfit at all settle it without the votes of others.
    if (figures.blank_count > 0 && figures.grid_share == 0) return true;
    const int fixed = fixed_.count(region.pitch), proportional = proportional_.count(region.pitch);
    // Regions of exactly the same pitch speak first; if they are even, the totals over all pitches
    // do, and a tie there means not fixed.
    return fixed != proportional ? fixed > proportional : fixed_.total_count() > proportional_.total_count();
  }

  const std::vector<POLY_REGN*>& regions_;
  HISTOGRAM fixed_;  // by pitch
  HISTOGRAM proportional_;
};

}  // namespace

std::optional<TruthPitch> truth_pitch_verdict(const POLY_REGN& region) {
  int fixed = 0, others = 0, pitches = 0, sum = 0;
  for (const XY_RECORD* letter : box_file_letters().overlapping(region.box)) {
    // The region is a polygon, so its box may also take in letters that stand outside it.
    if (!region.contains_point(letter->box().centre())) continue;
    const bool is_fixed = letter->flags.has(XyFlag::marked);
    ++(is_fixed ? fixed : others);
    // Letters without an advance still count for the verdict, but would pull the mean down.
    if (!is_fixed || letter->advance == 0) continue;
    ++pitches;
    sum += letter->advance;
  }
  if (fixed == 0 && others == 0) return std::nullopt;
  const int verdict = others == 0 ? fixed : fixed == 0 ? -others : 0;
  // The mean is rounded: advances of 20, 21 and 21 give (62 + 1) / 3 = 21.
  return TruthPitch{verdict, pitches > 0 ? (sum + pitches / 2) / pitches : 0};
}

void decide_pitch_regions(const std::vector<POLY_REGN*>& regions) {
  PageVote vote(regions);
  vote.try_common_pitches();
  // Has to follow the trials, since they may change the classes that are counted here.
  vote.count();
  for (POLY_REGN* region : regions) {
    const PitchClass decided = vote.decide(*region);
    blocking_of(*region).page_pitch_class = decided;
    if (votes_over_page) mark_region(*region, is_fixed(decided));
  }
  vote.log_region_pitch_bins();
  if (!votes_over_page && !regions.empty()) DirectVote(regions).mark_regions();
}

}  // namespace tevk
