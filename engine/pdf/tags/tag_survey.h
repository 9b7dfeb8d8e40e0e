#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct TAGZONE_STATE;

/// Lays what the tags tell over the regions of a page, and hangs regions for the tagged elements into the tree. To be
/// called once.
void survey_tagged_zones(TAGZONE_STATE& state, DLIST<POLY_BASE>& tree);

}  // namespace tevk
