/*
 * Frees text regions and keeps the tally of removed groups.
 */
#include "engine/blocking/noise/noise_regions.h"

#include <algorithm>
#include <cstdlib>

#include "engine/blocking/region_tree.h"
#include "engine/model/groups/group_measures.h"

namespace tevk {

void destroy_text_regions(BlockingPage& page, const std::vector<POLY_REGN*>& regions) {
  for (POLY_REGN* region : regions) {
    // It may have gone with one around it.
    if (page.text_regions.contains(region)) destroy_region(page, region);
  }
}

void count_removed(const CHAR_GROUP& group, REMOVED_GROUPS& removed) {
  // The last slot also takes all larger areas: with 10 slots, an area of 25 is counted in slot 9.
  const int last = static_cast<int>(removed.by_area.size()) - 1;
  ++removed.total;
  ++removed.by_area[std::min(std::abs(group_area(group)), last)];
}

}  // namespace tevk
