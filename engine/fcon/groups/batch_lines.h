#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Letters of a line by their numbers, without its end.
struct BATCH_LINE {
  int first;
  int last;  // not included
};
std::vector<BATCH_LINE> lines_of(const GALLEY& galley);

}  // namespace tevk
