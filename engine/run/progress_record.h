#pragma once
// What a host's progress function gets.
#include <cstdint>

namespace tevk {

struct PROGRESS_RECORD {
  uint32_t kind;  // 3 while zones are located, 4 while text is recognised
  uint32_t percent;
};
/// Any answer but 0 asks to stop.
using ProgressCallback = int32_t (*)(PROGRESS_RECORD* record, void* context);

}  // namespace tevk
