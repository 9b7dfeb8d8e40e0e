#pragma once
// Which objects of a page are text or thin drawing, for pages whose zones aren't to tell it.
#include <span>

#include "host/image/image.h"
#include "host/page/letter.h"

namespace tevk {

/// The ink of what looks like text, and of rule lines, without pictures and solid areas.
CImage selector_from_text_objects(const CImage& ink);

/// The ink that letters on the page explain, and rule lines.
CImage selector_from_letters(const CImage& ink, std::span<const LETTER> letters);

}  // namespace tevk
