#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Gives letters that look the same the same template number.
void setTemplIdx2CPS(const CImage& image, LETTER_STREAM& stream);

}  // namespace tevk
