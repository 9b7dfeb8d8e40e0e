#pragma once
#include "engine/model/regions/order/place.h"

namespace tevk {

/// Takes out the lines that stand above all text, as a title or a running head does.
Places take_head(Places& places, int line_height);
/// Takes out the lines that stand below all text, as a page number does.
Places take_foot(Places& places, int line_height);

}  // namespace tevk
