/*
 * Refuses the data files without reading them: the loaders answer codes below 0, and the list of
 * languages is empty.
 */
#include "engine/fwx/fwx_engine.h"

namespace tevk {

int fwx_load_charset_table(std::istream&) { return kFwxNotACharsetTable; }
int fwx_load_shapes(std::istream&) { return kFwxBadFile; }
int fwx_load_language(std::istream&) { return kFwxBadFile; }
int fwx_unload_shapes() { return 0; }
std::span<const FWX_LANGUAGE> fwx_languages() { return {}; }

}  // namespace tevk
