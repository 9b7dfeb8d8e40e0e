#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// The page's letters, as they lie on `ink`, with the spaces and line ends between them. Left out are letters outside
/// the image, specks, and those that no classifier read.
LETTER_STREAM Letter2CPS(const CPage& page, const CImage& ink);

}  // namespace tevk
