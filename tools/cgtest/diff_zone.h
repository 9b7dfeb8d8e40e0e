#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Counts words that are read in another order.
class DIFF_ZONE : public ERR_COUNT {
 public:
  DIFF_ZONE();
  void compare(const PAGE_PAIR& pair) override;

 private:
  bool judge_pair(DIFF_SPAN*, DIFF_SPAN&) override { return true; }
};

}  // namespace tevk
