#pragma once
// How the cuts that pairing found on an outline are thinned out to the few that are worth trying, in this order.
#include "engine/chop/vector/cut_cost.h"

namespace tevk {

class CHOICE;

/// Keeps one cut of each cluster.
void select_cluster_cuts(const POLY_STEP& outline);
/// Rejects the rest of cuts of which a part was rejected.
void reject_broken_chains(const POLY_STEP& outline);
/// Keeps the best of the cuts that join the same two clusters.
void reject_weaker_duplicates(const POLY_STEP& outline);
/// Marks the cuts that most likely part two characters, so that the group is split there before it is recognised.
/// `reading` is what it looks like as a whole.
void mark_split_cuts(const POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame);

}  // namespace tevk
