#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Where text stands among the columns of the page.
struct ColumnPlace {
  const POLY_BASE* column = nullptr;  // that it lies in, or above, below or beside; null for none
  bool is_in_several = false;
};
ColumnPlace column_of_box(const I2BOX& box, const DLIST<POLY_BASE>& columns);

}  // namespace tevk
