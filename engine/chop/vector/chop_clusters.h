#pragma once
#include "engine/model/cuts/chop.h"

namespace tevk {

/// Numbers the clusters of chops that lie close together on one side of a stroke, by the order of their steps. The
/// chops of inner outlines are numbered too, each outline for itself.
void cluster_chops(POLY_STEP& outline, int height);

}  // namespace tevk
