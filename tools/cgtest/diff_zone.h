#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Counts words that are read in another order.
class DIFF_ZONE : public ERR_COUNT {
 public:
  DIFF_ZONE();
};

}  // namespace tevk
