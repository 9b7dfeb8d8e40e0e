#pragma once
namespace tevk {

class CLUMP_BUCKETS;

/// Joins chains of repeated groups to dotted and dashed rule lines of the regions they lie in.
void join_repeat_chains(const CLUMP_BUCKETS& grid);

}  // namespace tevk
