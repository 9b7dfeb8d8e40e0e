#pragma once
namespace tevk {

class CLUMP_BUCKETS;
class POLY_REGN;

/// Takes the region's horizontal rules with text right below them as belonging to that text.
void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid);

}  // namespace tevk
