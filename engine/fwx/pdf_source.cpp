#include "engine/fwx/fwx_source.h"

namespace tevk {

ClassifierPlugin pdf_plugin() { return {}; }
void pdf_set_letter_source(std::span<const LETTER>) {}

}  // namespace tevk
