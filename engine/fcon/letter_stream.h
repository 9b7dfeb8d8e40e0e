#pragma once
#include "engine/fcon/records.h"
#include "host/page/page.h"

namespace tevk {

/// The page's letters with the spaces, line ends and zone marks between them. Left out are letters outside the image,
/// specks, and those that no classifier read.
LETTER_STREAM Letter2CPS(const CPage& page);

/// Gives letters that look the same the same template number.
void setTemplIdx2CPS(const CImage& image, LETTER_STREAM& stream);

}  // namespace tevk
