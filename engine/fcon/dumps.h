#pragma once
// What was found for a batch as text, for the developer. `fcon_bold_dump` asks for it.
#include "engine/fcon/records.h"

namespace tevk {

/// A line for each word and its weight.
void dump_weights(const GALLEY& galley, std::string_view file);
/// Letters with their ink (stroke.dat), words with the ink of their first letters (gwords.txt), and fonts (fonts.txt).
void dump_batch(const FCON_STATE& state);

}  // namespace tevk
