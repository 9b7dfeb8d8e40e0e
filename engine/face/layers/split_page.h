#pragma once
#include <cstdint>

#include "engine/colour/layers/mrc_layers.h"
#include "host/base/errors.h"

namespace tevk {

/// Splits a page, or a part of it, into layers. Their boxes lie on the part.
RECERR get_mrc_layers_new(const CPage& page, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** list);

}  // namespace tevk
