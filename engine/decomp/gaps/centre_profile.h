#pragma once
// Where the characters of a region stand below each other, as in print of fixed pitch.
#include <span>
#include <vector>

#include "engine/model/outlines/axis.h"

namespace tevk {

class POLY_REGN;

/// How many characters have their middle near each pixel along the axis; nothing for a small region. Those that read
/// down the page count along the vertical axis, the others along the horizontal one. `slope` is in thousandths.
std::vector<int> group_centre_profile(const POLY_REGN& region, Axis axis, int slope, int resolution);

/// The places, at most so many, where a profile rises to three times what lies around them.
std::vector<int> find_profile_peaks(std::span<const int> profile, std::size_t most);

}  // namespace tevk
