#include "engine/sisits/side_profile.h"

namespace tevk {

void side_profile_segment(PROFILE&) {}
void profile_split_retry(PROFILE&, int) {}
int segment_straight_angle(const PROFILE&, int, int) { return 0; }

}  // namespace tevk
