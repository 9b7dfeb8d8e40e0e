#pragma once
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CLUMP_BUCKETS;

/// Files the groups and scores them by the neighbours of like height that share their text line: above 0 a group is
/// part of a row of text, below 0 it stands alone or beside things that don't fit. Those that don't look like
/// characters get the scores of their surroundings. Stops early when the run is cancelled.
void score_clumps(CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps, uint32_t options);

/// Scores filed groups by how the neighbours in their band line up with them (`nbr_score`), and where that isn't clear
/// by a vote of those of like height in and around it (`align_score`); marks likes above and below.
void clump_alignment_pass(const CLUMP_BUCKETS& grid);

}  // namespace tevk
