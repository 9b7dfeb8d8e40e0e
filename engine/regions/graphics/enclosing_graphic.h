#pragma once
namespace tevk {

class Neighbourhood;
class POLY_REGN;
struct BlockingPage;

/// The graphic beside the region in the tree that encloses it or lies close to it; null for none. Keeps the lines of
/// both apart on the way.
POLY_REGN* find_enclosing_graphic(POLY_REGN& region, Neighbourhood& neighbourhood, const BlockingPage& page);

}  // namespace tevk
