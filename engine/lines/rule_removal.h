#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "host/base/errors.h"
#include "host/image/image.h"
#include "host/page/page_line.h"

namespace tevk {

struct RuleRemoval {
  std::optional<tagRECT> area;         // none: the whole image
  uint32_t mode = 0;                   // `removal_option` bits, and `kOnlyFindLines`
  int min_size = 0;                    // of a line, in pixels; 0: by the mode
  std::span<const RLINE> known_lines;  // when there are any, no others are removed
};
constexpr uint32_t kOnlyFindLines = 0x10;

struct RemovedRules {
  RECERR error = 0;
  std::vector<RLINE> lines;
};
/// Finds the rule lines of a 1-bit or 8-bit image, and takes them out of a 1-bit one. Letters that touch a line stay,
/// but for what lies in it.
RemovedRules line_removal(CImage& image, const RuleRemoval& how);

}  // namespace tevk
