#pragma once
namespace tevk {

struct PageRegions;

/// Dissolves large outlines that hold text regions, as the frame of a page does.
void dissolve_page_frames(PageRegions regions);

}  // namespace tevk
