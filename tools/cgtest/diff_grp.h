#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Compares the cells that characters were read in.
class DIFF_GRP : public ERR_COUNT {
 public:
  DIFF_GRP();
  /// Makes the spans itself, from the regions of both pages.
  void diff_cells(TEST_PAGE& reference, TEST_PAGE& result);
};

}  // namespace tevk
