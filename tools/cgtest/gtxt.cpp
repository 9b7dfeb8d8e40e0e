/*
 * Gives an empty text without a failure for any input.
 */
#include "tools/cgtest/gtxt.h"

namespace tevk {

GTXT_TEXT gtxt2txt(std::string_view) { return {}; }

}  // namespace tevk
