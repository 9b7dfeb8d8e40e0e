#pragma once
// Regions and groups that turn out to be noise.
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"

namespace tevk {

inline void make_noise(POLY_REGN& region) {
  region.region_type = NOISE_REGN;
  region.set_flags(RegionFlag::vertical_text, false);
}

/// Moves text regions to the other regions, as noise.
template <class IsNoise>
void drop_text_regions(BlockingPage& page, IsNoise is_noise) {
  take_matching(page.text_regions, is_noise, [&page](POLY_REGN* region) {
    make_noise(*region);
    page.other_regions.append_at_end(region);
  });
}

/// Frees text regions with all that is in them.
void destroy_text_regions(BlockingPage& page, const std::vector<POLY_REGN*>& regions);

/// Counts a group that is taken from its region as noise.
void count_removed(const CHAR_GROUP& group, REMOVED_GROUPS& removed);

}  // namespace tevk
