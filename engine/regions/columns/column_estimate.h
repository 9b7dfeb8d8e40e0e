#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct BlockingPage;

/// Puts a region for each column of the page into its margins. Answers the columns inside tables and lists, which only
/// splitting and merging along columns need.
DLIST<POLY_BASE> estimate_columns(BlockingPage& page);

}  // namespace tevk
