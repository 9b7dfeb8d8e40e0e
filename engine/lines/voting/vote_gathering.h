#pragma once
#include <array>

#include "engine/lines/voting/vote_records.h"
#include "engine/model/outlines/outline_node.h"

namespace tevk {

class CPage;

struct GatheredLines {
  std::array<std::vector<VoteRecord>, 2> by_axis;
  bool has_engine_lines = false;
};

/// The lines of the page, those of the tree and the edges of the page's zones, sorted by their place across the axis.
/// Without lines in the tree only the page's, in their order.
GatheredLines gather_lines(const CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette);

}  // namespace tevk
