#pragma once
namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct BlockingPage;

/// Cuts graphics out of the text that they stand in; answers how often.
int trim_regions(BlockingPage& page);
/// The column that a region stands in; null for none.
POLY_BASE* find_enclosing_zone(const POLY_REGN& region, const BlockingPage& page);

}  // namespace tevk
