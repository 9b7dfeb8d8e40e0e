#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Compares where cells were cut.
class DIFF_CHOP : public ERR_COUNT {
 public:
  DIFF_CHOP();
  /// Makes the spans itself, from the regions of both pages.
  void diff_chops(TEST_PAGE& reference, TEST_PAGE& result);
};

}  // namespace tevk
