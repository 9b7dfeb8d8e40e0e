#pragma once
// Abilities that this host doesn't have. Each call answers as on a page that has nothing of the kind.
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

inline RECERR ImgFormPostProcessCheckboxInfo(CPage&) { return 0; }

}  // namespace tevk
