#pragma once
#include "tools/cgtest/err_count.h"

namespace tevk {

class CHAR_GROUP;

/// Compares the cells that characters were read in.
class DIFF_GRP : public ERR_COUNT {
 public:
  DIFF_GRP();
  /// Makes the spans itself, from the regions of both pages.
  void diff_cells(TEST_PAGE& reference, TEST_PAGE& result);
  void draw(MANWIN& result, MANWIN* reference) const override;

 private:
  bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) override;
  bool excuse_added(DIFF_SPAN& result) override { return excuse_space(result, true); }
  bool excuse_dropped(DIFF_SPAN& reference) override { return excuse_space(reference, false); }

  bool excuse_space(DIFF_SPAN& span, bool is_added);
  /// Counts a reading that differs; answers its counter.
  int count_misreading(const DIFF_SPAN& reference, const DIFF_SPAN& result);
  int count_group_differences(const CHAR_GROUP& reference, const CHAR_GROUP& result);
};

}  // namespace tevk
