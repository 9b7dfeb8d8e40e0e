#pragma once
// How the cuts that pairing found on an outline are thinned out to the few that are worth trying, in this order.
#include "engine/chop/cut_cost.h"

namespace tevk {

class CHAR_GROUP;

/// Sets the vectors of the outline before and behind a chop.
void chop_tangents(CHOP& chop, int height);

/// Leaves one or two of the parallel cuts along a stroke, where the rows of the group's line ask for them.
void thin_parallel_runs(POLY_STEP& outline, const CHAR_GROUP& group, const CutFrame& frame);
/// Numbers the clusters of chops that lie close together.
void cluster_chops(POLY_STEP& outline, int height);

// Cuts through several strokes.
void hole_chains(POLY_STEP& outline, const CutFrame& frame);
void double_crossing_chains(POLY_STEP& outline, const CutFrame& frame);
void rescore_chain_starts(POLY_STEP& outline, const CutFrame& frame);

/// Keeps one cut of each cluster.
void select_cluster_cuts(POLY_STEP& outline, const CutFrame& frame);
void reject_broken_chains(POLY_STEP& outline);
void reject_weaker_duplicates(POLY_STEP& outline);
/// Marks the cuts at which the group itself is to be split.
void mark_split_cuts(POLY_STEP& outline, const CHAR_GROUP& group, int height);
void prune_chops(POLY_STEP& outline);
void mark_good_cuts(POLY_STEP& outline);
void keep_good_cuts(POLY_STEP& outline);
void drop_unpaired_chops(POLY_STEP& outline);

}  // namespace tevk
