#pragma once
// How high the members of text lines reach above their baseline, and how far below it.
#include <memory>

#include "engine/blocking/sizes/text_size.h"
#include "host/base/histogram.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;
struct COMPONENT_INFO;

// Of a member of a line, in whole pixels.
int height_above_baseline(const COMPONENT_INFO& info);
int depth_below_baseline(const COMPONENT_INFO& info);
/// How much its depth tells of the descenders; 0 for a member that stands on the baseline or above.
int depth_weight(const COMPONENT_INFO& info);

struct HEIGHT_HISTOGRAMS {
  HISTOGRAM gaps;    // between neighbouring characters
  HISTOGRAM tall;    // heights of letters known as tall
  HISTOGRAM x;       // and of those known as small
  HISTOGRAM depths;  // below the baseline
  HISTOGRAM all;     // heights of all members

  void set_ranges(int largest_gap, int largest_height);
  void clear();
};

/// Gives each region that hasn't got its sizes yet, and each of its lines, a first record. Returns the page's.
std::unique_ptr<TEXT_SIZE> measure_text_sizes(const ISLIST<POLY_REGN>& regions);

/// A simpler estimate, which gives each region its height and gap and leaves the lines without sizes.
void estimate_region_sizes_only(BlockingPage& page);

/// Finds out which peaks of the heights are those of small and of tall letters. Where letters aren't known, the
/// record's x-height counts as a hint; what follows from few heights alone is tentative.
void estimate_text_size(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size);

}  // namespace tevk
