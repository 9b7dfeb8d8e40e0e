#pragma once
namespace tevk {

class POLY_REGN;

/// Whether most of a region's groups, and at least so many, are letters or digits, judged by what was recognised or by
/// shape.
bool region_mostly_alnum(const POLY_REGN& region, int min_groups, bool by_shape);

}  // namespace tevk
