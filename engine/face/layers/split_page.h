#pragma once
#include <cstdint>

#include "engine/colour/layers/mrc_layers.h"
#include "host/base/errors.h"

namespace tevk {

/// What a program may ask for.
namespace layer_request {
constexpr uint16_t selector = 0x1;  // comes with the foreground in any case
constexpr uint16_t foreground = 0x2;
constexpr uint16_t background = 0x4;
constexpr uint16_t foreground_reduction = 0x8;  // this and the next two bits: 2, 3 or 4 times coarser than the mask
constexpr uint16_t background_reduction = 0x40;
}  // namespace layer_request

/// Splits a page, or a part of it, into layers. Their boxes lie on the part.
RECERR get_mrc_layers_new(const CPage& page, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** list);

}  // namespace tevk
