#pragma once
#include <optional>

#include "host/image/between_steps.h"
#include "host/image/image.h"

namespace tevk {

/// The ink of a scan by another rule than `ink`, which it was read on, in the size of that: what is misread in one may
/// be read in the other. The scan may be smaller or larger; it is null when it was black and white.
CImage other_ink(const CImage* scan, const CImage& ink, BetweenSteps between_steps = go_on);

/// One more for coarse scans, which `ink` was enlarged from: pale strokes are whole in it, and more letters touch.
std::optional<CImage> third_ink(const CImage* scan, const CImage& ink, BetweenSteps between_steps = go_on);

/// Leaves the parts that the first ink had as well, where much of the other one is new: dirt, or print of the other
/// side that shines through.
CImage without_new_dirt(CImage other, const CImage& ink);

}  // namespace tevk
