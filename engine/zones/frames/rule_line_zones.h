#pragma once
#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// Merges frames that share a side.
void add_rulelines(CPage& page);
/// Deletes the page lines that are sides of frames.
void remove_line_zones_from_frame_boundaries(CPage& page);
/// The same for lines that are marked as such.
void delete_frame_side_lines(CPage& page);

/// How a frame would lie to the zones that it touches.
enum class FrameFit {
  crosses_zone = -1,
  free = 0,
  frames_table = 1,  // closely around a single table
  near_table = 2,
};
FrameFit frame_covers_rect(const CPage& page, const tagRECT& rect);

}  // namespace tevk
