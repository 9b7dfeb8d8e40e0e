#pragma once
// A run that fills the engine's data of a page.
#include <cstdint>
#include <functional>

#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

struct ContextSetup {
  uint32_t descriptor = 0;
  uint32_t options = 0;  // page_option bits
  ProgressListener progress;
};

/// Gives a page new engine data and lets `locate` fill them. What was only needed meanwhile goes afterwards. When it
/// fails the page has no engine data, and the zones that it had before.
RECERR run_with_new_context(CPage& page, const ContextSetup& setup,
                            const std::function<RECERR(PPARSE_CONTEXT&)>& locate);

}  // namespace tevk
