#pragma once
#include <span>

#include "host/image/image.h"

namespace tevk {

/// The ink of a page, with light text as ink in place of the dark ground that it stands on. Only grounds that reach
/// into one of the areas are looked at.
CImage with_light_text(CImage ink, std::span<const tagRECT> areas);

}  // namespace tevk
