#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Which regions are looked at.
enum class PitchMode { dot_matrix, all };
/// Finds the regions whose characters stand in cells of one width, and the boundaries of the cells.
void detect_fixed_pitch(PitchMode mode, const ISLIST<POLY_REGN>& regions, int resolution);

/// Splits regions into runs of lines of one text size, so that each has its own pitch; and puts them together again.
void split_regions_for_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split);
void merge_regions_after_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split);

void log_region_pitch_bins(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
