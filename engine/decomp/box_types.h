#pragma once
// Which type a region has is told by what it holds.
namespace tevk {

class POLY_REGN;
struct DecompositionRun;
struct SubtreeStats;

/// Types a region's boxes and graphic children by what they hold, and tells whether its text is inverse.
void type_boxes(const DecompositionRun& run, POLY_REGN& region, bool has_region_children);

/// Tells a picture from a graphic and from text among lines; `stats` is the region's content.
void type_nontext_region(const DecompositionRun& run, const SubtreeStats& stats, POLY_REGN& region);

}  // namespace tevk
