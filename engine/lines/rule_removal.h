#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "host/image/image.h"
#include "host/page/page_line.h"

namespace tevk {

struct RuleRemoval {
  std::optional<tagRECT> area;  // none: the whole image
  uint32_t mode = 0;            // 0x10: only find them
  int min_size = 0;
  std::span<const RLINE> known_lines;
};
/// Finds the rule lines of an image and takes them out of it.
std::vector<RLINE> line_removal(CImage& image, const RuleRemoval& how);

}  // namespace tevk
