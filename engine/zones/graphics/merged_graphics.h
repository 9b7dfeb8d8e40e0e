#pragma once
namespace tevk {

class CPage;

/// Makes disjoint zones of graphic zones that overlap.
void merge_overlapping_graphic_zones(CPage& page);
/// Drops the first and last rectangles of graphic zones where they are but a few pixels high.
void trim_graphic_zone_strips(CPage& page);
/// Makes one picture of the graphics in a frame that hold no text; the frame goes.
void merge_framed_graphics(CPage& page);
/// Cuts out of the page's lines what runs through graphics.
void cut_lines_at_graphics(CPage& page);

}  // namespace tevk
