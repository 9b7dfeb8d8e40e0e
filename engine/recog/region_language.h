#pragma once
namespace tevk {

class POLY_REGN;

/// Makes recognition work in the region's language. On a page with a single language, a region without one gets that.
void use_region_language(POLY_REGN& region);

}  // namespace tevk
