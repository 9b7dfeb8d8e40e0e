#pragma once
#include "engine/model/regions/order/reader_view.h"

namespace tevk {

/// The regions as a person reads them: from left to right what a gap parts, from top to bottom what it doesn't.
std::vector<POLY_REGN*> in_reading_order(const ReaderView& page);

}  // namespace tevk
