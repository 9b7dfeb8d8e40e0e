#pragma once
#include "host/image/image.h"

namespace tevk {

/// A letter in one column.
CImage draw_letter();
/// Two columns under a headline, with a picture and a ruled table.
CImage draw_newsletter();

}  // namespace tevk
