#pragma once
namespace tevk {

class CLUMP_BUCKETS;
class CLUMP_LANES;

/// Sets `nbr_score` by how the neighbours along the group's band line up with it.
void clump_neighbour_score(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot);

}  // namespace tevk
