#pragma once
#include <vector>

namespace tevk {

class POLY_REGN;

/// Sets a graphic's outline from its lines. Parts that don't hang together become regions of their own, which are for
/// the caller's list.
std::vector<POLY_REGN*> outline_from_lines(POLY_REGN& region);

}  // namespace tevk
