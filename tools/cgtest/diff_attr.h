#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Counts words whose font looks different.
class DIFF_ATTR : public ERR_COUNT {
 public:
  DIFF_ATTR();

 private:
  bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) override;
};

}  // namespace tevk
