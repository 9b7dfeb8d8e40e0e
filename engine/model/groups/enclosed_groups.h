#pragma once
// Groups by the outline they lie in.
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/list_places.h"

namespace tevk {

class POLY_BASE;

/// Groups that outlines share out among themselves. Their list changes only here meanwhile.
struct OPEN_GROUPS {
  OPEN_GROUPS(DLIST<CHAR_GROUP>& groups, const I2BOX& area);
  /// Take groups back, in front of the others or behind them.
  void put_in_front(DLIST<CHAR_GROUP>& groups);
  void put_behind(DLIST<CHAR_GROUP>& groups);

  DLIST<CHAR_GROUP>& list;
  LIST_PLACES<CHAR_GROUP> places;
};

/// Moves the groups that lie inside the node's outline to the end of `to`.
void groups_move_inside_outline(const POLY_BASE& node, OPEN_GROUPS& groups, DLIST<CHAR_GROUP>& to);

}  // namespace tevk
