#pragma once
#include <cstdint>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

struct ClumpSearch {
  I2BOX box;
  POLY_REGN* region = nullptr;  // whose rule lines lie among the groups
  int dpi = 300;                // along columns
  uint32_t options = 0;         // page_option bits
  bool small_region = false;
  bool force_rotated = false;  // look for vertical text, whatever the options say
};

/// Scores every group by what lies around it: its text line, like neighbours, repeats, rule lines. Answers whether
/// there is vertical text. When the run is cancelled, groups may be lost.
bool classify_clumps_in_buckets(const ClumpSearch& search, DLIST<CHAR_GROUP>& clumps);

}  // namespace tevk
