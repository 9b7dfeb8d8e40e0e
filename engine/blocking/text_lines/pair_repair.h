#pragma once
// What is to be done with two text lines that lie in each other's way.
#include "engine/blocking/block_records.h"

namespace tevk {

struct PairRepair {
  enum Kind {
    none,
    merge,
    take,    // one line takes what belongs to it from the other
    script,  // one takes all of the other as subscripts or superscripts
  };
  Kind kind = none;
  bool to_first = true;  // takes into the first line
  GroupFlag script_mark = GroupFlag::subscript;
};
/// `overlap` is how far the first line reaches below the top of the second, which follows it.
PairRepair find_pair_repair(const BK_LINE& first, const BK_LINE& second, double overlap);

}  // namespace tevk
