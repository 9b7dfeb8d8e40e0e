#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Counts words whose font looks different.
class DIFF_ATTR : public ERR_COUNT {
 public:
  DIFF_ATTR();
};

}  // namespace tevk
