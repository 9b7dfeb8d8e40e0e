#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Which regions are looked at.
enum class PitchMode { dot_matrix, all };
/// Finds the regions whose characters stand in cells of one width, and the boundaries of the cells.
void detect_fixed_pitch(PitchMode mode, const ISLIST<POLY_REGN>& regions, int resolution);

}  // namespace tevk
