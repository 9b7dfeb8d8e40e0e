#pragma once
#include "engine/model/regions/region.h"

namespace tevk {

/// Lets the region hold other groups for a while: what reads characters looks for their neighbours there.
class BorrowedGroups {
 public:
  BorrowedGroups(DLIST<CHAR_GROUP>& groups, POLY_REGN& region) : groups_(groups), region_(region) { exchange(); }
  ~BorrowedGroups() { exchange(); }
  BorrowedGroups(const BorrowedGroups&) = delete;
  BorrowedGroups& operator=(const BorrowedGroups&) = delete;

 private:
  void exchange() {
    DLIST<CHAR_GROUP> others;
    others.splice_back(region_.groups);
    region_.groups.splice_back(groups_);
    groups_.splice_back(others);
  }

  DLIST<CHAR_GROUP>& groups_;
  POLY_REGN& region_;
};

}  // namespace tevk
