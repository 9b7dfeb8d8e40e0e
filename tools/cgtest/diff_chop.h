#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

/// Compares where cells were cut.
class DIFF_CHOP : public ERR_COUNT {
 public:
  DIFF_CHOP();
  /// Makes the spans itself, from the regions of both pages.
  void diff_chops(TEST_PAGE& reference, TEST_PAGE& result);
  void draw(MANWIN& result, MANWIN* reference) const override;

 private:
  bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) override;
  bool excuse_added(DIFF_SPAN& result) override { return count_by_type(result, true); }
  bool excuse_dropped(DIFF_SPAN& reference) override { return count_by_type(reference, false); }

  /// Counts a cut that only one page has by its kind. Without a counter it isn't shown.
  bool count_by_type(DIFF_SPAN& span, bool is_added);
};

}  // namespace tevk
