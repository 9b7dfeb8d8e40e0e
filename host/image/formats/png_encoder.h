#pragma once
#include <string>

#include "host/image/image.h"

namespace tevk {

/// The bytes of a PNG file.
std::string encode_png(const CImage& image);

}  // namespace tevk
