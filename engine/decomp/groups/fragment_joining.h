#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;

/// Joins the pieces of characters, so that a group's shape tells how it is turned.
void join_clump_fragments(const I2BOX& box, DLIST<CHAR_GROUP>& clumps, int dpi);

}  // namespace tevk
