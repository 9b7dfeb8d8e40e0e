/*
 * Leaves the page unchanged and answers FrameFit::free for every rectangle.
 */
#include "engine/zones/rule_line_zones.h"

namespace tevk {

void add_rulelines(CPage&) {}
void remove_line_zones_from_frame_boundaries(CPage&) {}
FrameFit frame_covers_rect(const CPage&, const tagRECT&) { return FrameFit::free; }

}  // namespace tevk
