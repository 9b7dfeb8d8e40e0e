#pragma once
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

struct BlockingPage;

/// Cuts text regions that hold two columns, as the search for gaps leaves them on pages that lie askew, and where a rule
/// between columns is broken into pieces.
void split_regions_at_gutters(BlockingPage& page);

/// The columns of a page beside the white that runs down between most of its lines, on a page without lean: two of
/// text, or several of lists. None without such a gutter.
std::vector<I2BOX> columns_beside_gutter(const BlockingPage& page);

}  // namespace tevk
