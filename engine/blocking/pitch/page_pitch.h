#pragma once
// Whether regions have a fixed pitch: those that are in doubt do as the rest of the page.
#include <optional>
#include <vector>

namespace tevk {

class POLY_REGN;

/// What the page's reference file tells of a region.
struct TruthPitch {
  int verdict = 0;  // how many letters have a fixed pitch, or below 0, how many have none; 0 where both kinds stand
  int pitch = 0;    // the mean one
};
/// None where the file has no letters.
std::optional<TruthPitch> truth_pitch_verdict(const POLY_REGN& region);

/// Tries the pitches of the page's fixed regions on those that seem proportional, then decides on each region.
void decide_pitch_regions(const std::vector<POLY_REGN*>& regions);

}  // namespace tevk
