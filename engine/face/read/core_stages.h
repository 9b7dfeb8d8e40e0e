#pragma once
#include <span>

#include "engine/face/engine_context.h"

namespace tevk {

struct LETTER;

/// Reads the text regions of a page: from the members of their lines to the words that are taken. `known_letters` stand
/// on the page for certain. The listener hears 0 to 100 percent. A cancelled run throws `RunCancelled`.
void run_core_stages(PPARSE_CONTEXT& context, std::span<const LETTER> known_letters, ProgressListener progress);

}  // namespace tevk
