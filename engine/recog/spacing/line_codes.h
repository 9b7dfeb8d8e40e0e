#pragma once
// What the letters of a text line say about the gaps between them.
#include <vector>

#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;

/// A code for each group of a line: the last one that it was read as, by its height where case or place depend on it.
class LINE_CODES {
 public:
  LINE_CODES(const DLIST<CHAR_GROUP>& members, double x_height);

  /// 0 for a group that wasn't read, and past the line's ends.
  char16_t operator[](int i) const {
    return i >= 0 && i < static_cast<int>(codes_.size()) ? codes_[static_cast<std::size_t>(i)] : u'\0';
  }

 private:
  std::vector<char16_t> codes_;
};

/// How much narrower than measured the gap between two groups counts, in x-heights, where these stand in a number:
/// digits keep more room to their sides than letters. Never above 0.
double numeric_gap_adjust(const LINE_CODES& codes, int left, int right);

}  // namespace tevk
