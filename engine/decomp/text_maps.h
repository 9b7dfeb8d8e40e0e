#pragma once
namespace tevk {

class POLY_REGN;
struct DecompositionRun;

/// Finds text and everything else among a region's groups and builds the region's subregions from them.
void compute_text_maps(const DecompositionRun& run, POLY_REGN& region);

}  // namespace tevk
