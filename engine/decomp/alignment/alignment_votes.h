#pragma once
namespace tevk {

class CLUMP_BUCKETS;
class CLUMP_LANES;

/// Sets `align_score`: the first score where that is clear, otherwise by a vote of the neighbours of like height in and
/// around the band. Also marks likes above and below, and tells the mean height of the bands beside the group.
void clump_alignment_vote(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot);

}  // namespace tevk
