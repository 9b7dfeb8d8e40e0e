#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;

/// A character that a gap begins or ends at.
struct GapSide {
  const CHAR_RESULT& cell;
  int font_id = 0;  // 0 for none
};
/// The gap between two neighbouring characters in pixels, measured along their slant when both fonts lean; below 0 when
/// they overlap.
int word_gap(const GapSide& left, const GapSide& right, const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
