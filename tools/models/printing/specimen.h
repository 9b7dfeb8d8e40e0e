#pragma once
#include <string>
#include <vector>

#include "tools/models/numbers/random.h"

namespace tevk {

/// Paragraphs without sense, in which rare letters, figures and signs come often enough to be learnt.
std::vector<std::u16string> specimen_text(int words, Random& random);

}  // namespace tevk
