#pragma once
#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Reads the zones whose text runs up or down (WT_LEFTTEXT and WT_RIGHTTEXT), and puts their letters among those from
/// index `first` on. Zones that turn out to hold no text become pictures.
RECERR read_side_text(CPage& page, CLetterCont& letters, int first, ProgressListener progress);

}  // namespace tevk
