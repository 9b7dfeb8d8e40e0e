#pragma once
// Rules and borders that were printed as dots or dashes.
#include <vector>

#include "host/image/image.h"

namespace tevk {

struct BrokenRule {
  tagRECT box;
  bool is_vertical = false;
  bool is_dashed = false;  // otherwise dotted
};

/// Makes them solid, so that they are found as rules, and no longer read as letters. Leaders and typed hyphens stay as
/// they are. Tells which were drawn, but for those that were solid and fell apart in print.
std::vector<BrokenRule> join_broken_rules(CImage& ink);

}  // namespace tevk
