#pragma once
namespace tevk {

class POLY_REGN;
struct DecompositionRun;
struct RegionMaps;

/// Makes text regions of the map's text areas, separated by white space, and gives them the groups in them.
void find_text(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps);

}  // namespace tevk
