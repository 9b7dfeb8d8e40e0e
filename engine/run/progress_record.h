#pragma once
// What a host's progress function gets.
#include <cstdint>

namespace tevk {

// What goes on.
constexpr uint32_t kLocatingZones = 3, kReadingText = 4;

struct PROGRESS_RECORD {
  uint32_t kind;
  uint32_t percent;
};
/// Any answer but 0 asks to stop.
using ProgressCallback = int32_t (*)(PROGRESS_RECORD* record, void* context);

}  // namespace tevk
