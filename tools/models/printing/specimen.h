#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "tools/models/numbers/random.h"

namespace tevk {

/// Paragraphs without sense, in which rare letters, figures and signs come often enough to be learnt. Where there are
/// Greek or Cyrillic letters among the `characters` to learn, most words are made of these.
std::vector<std::u16string> specimen_text(int words, Random& random, std::u16string_view characters = {});

}  // namespace tevk
