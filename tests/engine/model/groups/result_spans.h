#pragma once
#include <string>

#include "engine/model/groups/char_result.h"

namespace tevk {

/// Which results start at each group, by the number of groups that they span.
inline std::string result_spans(const DLIST<CHAR_GROUP>& groups) {
  std::string text;
  for (const CHAR_GROUP* group : groups) {
    for (const CHAR_RESULT* result : group->starting_results) text += std::to_string(result->group_count);
    text += ' ';
  }
  return text;
}

}  // namespace tevk
