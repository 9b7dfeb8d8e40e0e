#pragma once
#include <source_location>

#include "host/base/log.h"

namespace tevk {

/// Writes to the log what zone location is about.
inline void log_step(const char* text, std::source_location at = std::source_location::current()) {
  log_text(LogModule::engine, 6, "vornafaceB", static_cast<int>(at.line()), "%s", text);
}

}  // namespace tevk
