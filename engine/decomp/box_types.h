#pragma once
namespace tevk {

class POLY_REGN;
struct DecompositionRun;

/// Types a region's boxes and graphic children by what they hold, and tells whether its text is inverse.
void type_boxes(const DecompositionRun& run, POLY_REGN& region, bool has_region_children);

}  // namespace tevk
