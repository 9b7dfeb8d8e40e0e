#pragma once
// Words that stay doubtful are read again from other ink, and the reading that looks better stays.
#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Looks again at the letters from index `first` on, which the page was just read as. A host that ends the page
/// meanwhile gets none of these letters.
RECERR look_again(CPage& page, const CLetterCont* known_letters, CLetterCont& letters, int first,
                  ProgressListener progress);

}  // namespace tevk
