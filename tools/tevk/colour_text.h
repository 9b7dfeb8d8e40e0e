#pragma once
#include <string>

#include "host/page/colour_word.h"

namespace tevk {

/// RRGGBB, or - for none.
std::string colour_text(Colour colour);

}  // namespace tevk
