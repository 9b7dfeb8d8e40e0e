#pragma once
#include <vector>

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// The graphic beside the region in the tree that encloses it or lies close to it; null for none. Keeps the lines of
/// both apart on the way.
POLY_REGN* find_enclosing_graphic(POLY_REGN& region, const BlockingPage& page);

/// Sets a graphic's outline from its lines. Parts that don't hang together become regions of their own, which are for
/// the caller's list.
std::vector<POLY_REGN*> outline_from_lines(POLY_REGN& region);

}  // namespace tevk
