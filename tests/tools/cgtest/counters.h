#pragma once
#include <string>

#include "tools/cgtest/err_count.h"

namespace tevk {

/// The counters that aren't 0, as "name value, name value".
inline std::string counters_of(const ERR_COUNT& comparison) {
  std::string text;
  for (std::size_t i = 0; i < comparison.names().size(); ++i) {
    if (comparison.values()[i] == 0) continue;
    text += (text.empty() ? "" : ", ") + comparison.names()[i] + ' ' + std::to_string(comparison.values()[i]);
  }
  return text;
}

}  // namespace tevk
