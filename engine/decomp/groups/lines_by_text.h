#pragma once
namespace tevk {

class CLUMP_BUCKETS;
class POLY_REGN;

/// Takes the region's horizontal rules that text stands right below of, or on from end to end, as belonging to it.
void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid);

}  // namespace tevk
