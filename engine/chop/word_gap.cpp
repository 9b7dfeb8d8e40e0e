#include "engine/chop/word_gap.h"

#include "engine/model/groups/char_result.h"

namespace tevk {

int word_gap(const GapSide& left, const GapSide& right, const DLIST<CHAR_GROUP>&) {
  return right.cell.box.left - left.cell.box.right;
}

}  // namespace tevk
