#pragma once
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/list.h"

namespace tevk {

/// The groups of a list from `first` up to, not including, `end`; without an end, to the list's last.
class GroupRun {
 public:
  class Iterator {
   public:
    Iterator(CHAR_GROUP* at, const DLIST<CHAR_GROUP>* list) : at_(at), list_(list) {}
    CHAR_GROUP* operator*() const { return at_; }
    Iterator& operator++() {
      at_ = list_->next_of(at_);
      return *this;
    }
    /// A run also ends with the list.
    bool operator!=(const Iterator& end) const { return at_ != end.at_ && at_ != nullptr; }

   private:
    CHAR_GROUP* at_;
    const DLIST<CHAR_GROUP>* list_;
  };

  GroupRun(CHAR_GROUP* first, CHAR_GROUP* end, const DLIST<CHAR_GROUP>& list)
      : first_(first), end_(end), list_(&list) {}
  GroupRun(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& list)
      : GroupRun(result.first_group, result.end_group, list) {}

  Iterator begin() const { return {first_, list_}; }
  Iterator end() const { return {end_, list_}; }

 private:
  CHAR_GROUP* first_;
  CHAR_GROUP* end_;
  const DLIST<CHAR_GROUP>* list_;
};

/// What a result covers. One over a single group needs no end group.
inline GroupRun result_groups(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& list) {
  CHAR_GROUP* first = result.first_group;
  return {first, result.group_count == 1 ? list.next_of(first) : result.end_group, list};
}

}  // namespace tevk
