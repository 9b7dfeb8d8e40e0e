#pragma once
#include "engine/model/groups/char_group.h"

namespace tevk {

class CLUMP_BUCKETS;
class POLY_REGN;

/// Decides for every group, by its links, whether it reads in a row or in a column. False when nothing told it: a small
/// table cell with as much for one as for the other.
bool vote_orientation(const POLY_REGN* region, const CLUMP_BUCKETS& grid);

/// Lets the groups around a point, and a third of an inch to its right, read that way.
void mark_beside_point(const CLUMP_BUCKETS& grid, I2COORD point, TextDirection direction);

}  // namespace tevk
