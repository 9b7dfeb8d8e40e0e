#pragma once
#include <cstdint>

#include "host/base/errors.h"

namespace tevk {

class CPage;

/// Makes graphics of text zones that hold no text, and deletes those that hold nothing.
RECERR ConsolidatePage(CPage& page, uint32_t descriptor);

}  // namespace tevk
