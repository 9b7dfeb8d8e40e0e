#pragma once
// Regions that stand beside each other in the tree, and what they take from each other's room.
#include <vector>

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct BlockingPage;

/// The regions beside one in the tree, without noise; none for a region without a parent.
std::vector<POLY_REGN*> neighbours_of(const POLY_REGN& region);

/// The same for one region after the other. Most have the same parent, where they stand among thousands of specks: its
/// regions are looked for once.
class Neighbourhood {
 public:
  std::vector<POLY_REGN*> of(const POLY_REGN& region);
  /// Has to be called when a region has moved.
  void forget() { parent_ = nullptr; }

 private:
  const POLY_BASE* parent_ = nullptr;
  std::vector<POLY_REGN*> regions_;  // below it
};

/// Whether a region's lines follow its content, so that they can be cut.
bool is_drawn(const POLY_REGN& region);

/// Settles what a region that is still to be trimmed takes in, and keeps the lines of its neighbours out of it.
void trim_neighbours(POLY_REGN& region, Neighbourhood& neighbourhood, BlockingPage& page);
/// What became a part of a graphic leaves the page's lists.
void drop_parts_of_graphics(BlockingPage& page);

}  // namespace tevk
