#pragma once
#include "host/base/list.h"

namespace tevk {

/// Removes the elements that are wanted and hands them to `take`, one after the other, in the order of the list. `take`
/// owns what it gets, and leaves the rest of the list alone.
template <class List, class IsWanted, class Take>
void take_matching(List& list, IsWanted is_wanted, Take take) {
  LIST_ITERATOR<List> at(list);
  at.begin();
  while (auto* element = *at) {
    if (is_wanted(*element)) {
      take(at.remove());
    } else {
      at.next();
    }
  }
}

}  // namespace tevk
