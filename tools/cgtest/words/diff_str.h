#pragma once
#include <ctime>

#include "tools/cgtest/err_count.h"
#include "tools/cgtest/words/word_spaces.h"

namespace tevk {

/// Compares words, and finds out which step of the engine lost the right one.
class DIFF_STR : public ERR_COUNT {
 public:
  DIFF_STR();
  /// `start` is when the work on this pair of pages began.
  void compare_timed(const PAGE_PAIR& pair, std::clock_t start);
  /// For before and after letters are read again with the help of the reference: counts the words that can be read now
  /// and could not before, and the other way round.
  void mark_refinement(const std::vector<POLY_REGN*>& regions, bool after);

 private:
  bool judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) override;
  bool excuse_join(DIFF_SPAN& result) override;
  bool excuse_split(DIFF_SPAN& reference) override;

  WordSpaces spaces_{pair_, values_};
};

}  // namespace tevk
