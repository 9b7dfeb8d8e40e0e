#pragma once
// The likeliest text of a strip: by the looks of its columns, by which letters follow each other, and by known words.
#include <vector>

#include "engine/soft/strip_network.h"

namespace tevk {

struct StripLetter {
  char16_t code = 0;
  double column = 0;  // of its middle
  double chance = 0;  // that it looks so, and nothing beside it was passed over
};

struct StripWord {
  std::vector<StripLetter> letters;
  bool is_known = false;  // to a dictionary
};

/// By the dictionaries and the trigrams that are loaded. A cancelled run throws `RunCancelled`.
std::vector<StripWord> read_strip(const LineStrip& strip, const StripNetwork& network);

}  // namespace tevk
