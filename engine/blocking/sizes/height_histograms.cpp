/*
 * Collects gaps, heights and depths of line members in histograms and turns them into text sizes.
 * SampledHeights first walks all infos to find the ranges, then enters each sample for the line,
 * the region and the page at once; the callers clear the lower levels as they move on.
 * measure_text_sizes() measures from the baseline and gives lines and regions a record.
 * estimate_region_sizes_only() makes do with box heights and writes its result straight into the
 * regions. In both, size_from() draws the record from the histograms.
 */
#include "engine/blocking/sizes/height_histograms.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>

#include "engine/blocking/baselines/line_baseboxes.h"
#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kLargestLetterGap = 0.5;  // in typical heights of the region's members

int gap_between(const COMPONENT_INFO& info, const COMPONENT_INFO& next) {
  // Boxes that touch or overlap count as a gap of 1.
  return std::max(1, next.box.left - info.box.right);
}
// The info must have a group.
bool is_repeated(const COMPONENT_INFO& info) { return info.group->flags.has(GroupFlag::row_repeat); }

/// The histograms of the line, its region and the page: each sample enters all three.
class SampledHeights {
 public:
  template <class Height>
  SampledHeights(const ISLIST<POLY_REGN>& regions, Height height_of) {
    // The ranges have to be known before the first sample, so all regions are walked once
    // beforehand, including those that measure_text_sizes() skips later.
    int largest_gap = 0;
    int largest_height = 0;
    for (const POLY_REGN* region : regions) {
      for (const TEXT_LINE* line : region->text_lines) {
        const DLIST<COMPONENT_INFO>& infos = bk_line_of(*line)->infos;
        for (const COMPONENT_INFO* info : infos) {
          largest_height = std::max(largest_height, height_of(*info));
          if (const COMPONENT_INFO* next = infos.next_of(info)) {
            largest_gap = std::max(largest_gap, next->box.left - info->box.right);
          }
        }
      }
    }
    for (HEIGHT_HISTOGRAMS& level : levels_) level.set_ranges(largest_gap, largest_height);
  }

  // Whoever samples clears this level before a new line and the next one before a new region; the
  // page's level gathers everything.
  HEIGHT_HISTOGRAMS& line() { return levels_[0]; }
  HEIGHT_HISTOGRAMS& region() { return levels_[1]; }
  HEIGHT_HISTOGRAMS& page() { return levels_[2]; }

  // The pointer to member picks the histogram, and the sample enters that one on all three levels.
  void add(HISTOGRAM HEIGHT_HISTOGRAMS::*kind, int value, int weight = 1) {
    for (HEIGHT_HISTOGRAMS& level : levels_) (level.*kind).add(value, weight);
  }

 private:
  std::array<HEIGHT_HISTOGRAMS, 3> levels_;
};

void sample_gap(const BK_LINE& line, const COMPONENT_INFO& info, int size_hint, SampledHeights& heights) {
  const COMPONENT_INFO* next = line.infos.next_of(&info);
  if (!next || is_repeated(info) || is_repeated(*next)) return;
  // Infos next to each other in the list may belong to groups with another member between them;
  // the space between those is no letter gap.
  const bool are_neighbours = next->group == info.group || next->group == line.members.next_of(info.group);
  const int gap = gap_between(info, *next);
  // With a size hint of 30 a gap of 14 counts and one of 15 doesn't, which keeps wide spaces out
  // of the median.
  if (are_neighbours && gap < dblmuldbl(kLargestLetterGap, size_hint)) heights.add(&HEIGHT_HISTOGRAMS::gaps, gap);
}

void sample_heights(const COMPONENT_INFO& info, int min_height, SampledHeights& heights) {
  // Depths are taken before the checks below, so low and repeated members still tell of the
  // descenders.
  if (const int weight = depth_weight(info)) {
    heights.add(&HEIGHT_HISTOGRAMS::depths, depth_below_baseline(info), weight);
  }
  const int height = height_above_baseline(info);
  if (height < min_height || is_repeated(info)) return;
  // Only sure classes go into the histograms of known letters. Such a letter also enters the one
  // for all heights.
  if (info.sure_height_class == HeightClass::x_height) heights.add(&HEIGHT_HISTOGRAMS::x, height);
  if (info.sure_height_class == HeightClass::tall) heights.add(&HEIGHT_HISTOGRAMS::tall, height);
  heights.add(&HEIGHT_HISTOGRAMS::all, height);
}

std::unique_ptr<TEXT_SIZE> size_from(const HEIGHT_HISTOGRAMS& heights, double expected_x_height) {
  auto size = std::make_unique<TEXT_SIZE>();
  // Set before the estimate, which uses it as a hint where letters aren't known.
  size->x_height = expected_x_height;
  estimate_text_size(heights, *size);
  size->kern = heights.gaps.median();
  size->kern_count = heights.gaps.total_count();
  return size;
}

}  // namespace

int height_above_baseline(const COMPONENT_INFO& info) {
  // The baseline lies bottom_offset above the bottom of the box. With the top at 90, the bottom at
  // 130 and an offset of 8, the member is 32 high and 8 deep.
  return trunc_plus_half(info.box.bottom - info.bottom_offset - info.box.top);
}
int depth_below_baseline(const COMPONENT_INFO& info) { return trunc_plus_half(info.bottom_offset); }
int depth_weight(const COMPONENT_INFO& info) {
  if (info.baseline_side != BaselineSide::below) return 0;
  // A letter known for sure to descend weighs more than a member that merely reaches below the
  // line.
  return info.sure_bottom_class == BottomClass::descending ? kLetterWeight : 1;
}

void HEIGHT_HISTOGRAMS::set_ranges(int largest_gap, int largest_height) {
  gaps.set_min_max(0, largest_gap);
  for (HISTOGRAM* heights : {&tall, &x, &depths, &all}) heights->set_min_max(0, largest_height);
}

void HEIGHT_HISTOGRAMS::clear() {
  for (HISTOGRAM* kind : {&gaps, &tall, &x, &depths, &all}) kind->clear();
}

std::unique_ptr<TEXT_SIZE> measure_text_sizes(const ISLIST<POLY_REGN>& regions) {
  SampledHeights heights(regions, [](const COMPONENT_INFO& info) {
    // Heights and depths share one range, so it must hold the larger of the two.
    return std::max(height_above_baseline(info), depth_below_baseline(info));
  });
  for (POLY_REGN* region : regions) {
    BK_REGN& bk_regn = blocking_of(*region);
    // Skipped regions give no samples, so the page's record tells only of those measured in this
    // call.
    if (bk_regn.x_heights_done) continue;
    // Old records go first, so that the region is left with exactly one; the same holds for each
    // line below.
    free_text_size_list(bk_regn.sizes);
    heights.region().clear();
    for (TEXT_LINE* text_line : region->text_lines) {
      BK_LINE& line = *bk_line_of(*text_line);
      free_text_size_list(line.line_sizes);
      heights.line().clear();
      for (const COMPONENT_INFO* info : line.infos) {
        sample_gap(line, *info, bk_regn.size_hint, heights);
        sample_heights(*info, bk_regn.min_height, heights);
      }
      // The list takes over the record.
      line.line_sizes.append_at_end(size_from(heights.line(), bk_regn.size_hint).release());
    }
    bk_regn.sizes.append_at_end(size_from(heights.region(), bk_regn.size_hint).release());
  }
  // The page has no size hint, so 0 stands for none.
  std::unique_ptr<TEXT_SIZE> page = size_from(heights.page(), 0);
  // A negative count makes merge_text_size() throw the heights away; the page's record is to count
  // even if it rests on few samples.
  page->x_count = std::abs(page->x_count);
  page->cap_count = std::abs(page->cap_count);
  return page;
}

void estimate_region_sizes_only(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) {
    for (const TEXT_LINE* line : region->text_lines) {
      make_line_baseboxes(*bk_line_of(*line), page, blocking_of(*region).size_hint);
    }
  }
  SampledHeights heights(page.text_regions, [](const COMPONENT_INFO& info) { return info.box.height(); });
  for (POLY_REGN* region : page.text_regions) {
    const BK_REGN& bk_regn = blocking_of(*region);
    heights.region().clear();
    for (const TEXT_LINE* text_line : region->text_lines) {
      BK_LINE& line = *bk_line_of(*text_line);
      free_text_size_list(line.line_sizes);
      for (const COMPONENT_INFO* info : line.infos) {
        sample_gap(line, *info, bk_regn.size_hint, heights);
        const int height = info->box.height();
        // The height of the box equals the height above the baseline only for members that stand
        // on it, so others are left out.
        if (info->bottom_class != BottomClass::on_baseline || height < bk_regn.min_height || is_repeated(*info)) {
          continue;
        }
        // Unlike sample_heights(), this goes by the looser classes, not the sure ones.
        if (info->height_class == HeightClass::x_height) heights.add(&HEIGHT_HISTOGRAMS::x, height);
        if (info->height_class == HeightClass::tall) heights.add(&HEIGHT_HISTOGRAMS::tall, height);
        heights.add(&HEIGHT_HISTOGRAMS::all, height);
      }
    }
    const std::unique_ptr<TEXT_SIZE> size = size_from(heights.region(), bk_regn.size_hint);
    // Without any small letters the x-height is derived from the capitals, and without those too
    // it is the size hint. A negative count isn't 0, so a tentative x-height stays.
    if (size->x_count == 0) size->x_height = size->cap_count == 0 ? bk_regn.size_hint : size->cap_height / kCapToX;
    region->x_height = static_cast<float>(size->x_height);
    region->kern = static_cast<float>(size->kern);
  }
}

}  // namespace tevk
