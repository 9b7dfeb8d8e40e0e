#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct BlockingPage;

/// Joins again what was split apart inside a column of a table or list.
void merge_regions_in_columns(BlockingPage& page, const DLIST<POLY_BASE>& table_columns);

}  // namespace tevk
