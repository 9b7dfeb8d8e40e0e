#pragma once
// The text columns of a page, and what they tell about its regions.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct BlockingPage;

/// Puts a region for each column of the page into its margins. Answers the columns inside tables and lists, which only
/// the steps below need.
DLIST<POLY_BASE> estimate_columns(BlockingPage& page);

void split_regions_by_columns(BlockingPage& page);
/// Joins again what was split apart inside a column of a table or list.
void merge_regions_in_columns(BlockingPage& page, const DLIST<POLY_BASE>& table_columns);

}  // namespace tevk
