#pragma once
#include <span>

#include "engine/blocking/block_records.h"

namespace tevk {

/// Notes for each member where it stands to the piece. Answers the mean distance.
double measure_piece(std::span<COMPONENT_INFO* const> members, const BEZIER_PIECE& piece);

/// Fits a curve of up to eight cubic pieces to the members' lower left corners, along a line that is nearly straight.
/// Its error is the members' mean distance from it.
BASELINE_CURVE fit_bent_baseline(std::span<COMPONENT_INFO* const> members, double slope, double error_limit);

}  // namespace tevk
