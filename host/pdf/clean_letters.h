#pragma once
#include "host/pdf/page_contents.h"

namespace tevk {

/// Leaves the letters that a reader sees, each once, and tells which of them follow a space. Marks that were drawn over
/// a letter become its accent. Nothing is left of a page that has a letter without a code among twenty.
void clean_letters(std::vector<DrawnLetter>& letters);

}  // namespace tevk
