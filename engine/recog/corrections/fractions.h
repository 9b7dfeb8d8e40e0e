#pragma once
namespace tevk {

class POLY_REGN;

/// Makes one character of a raised numerator, a slash and a lowered denominator: 1/2, 1/4 and 3/4.
void fix_fractions(POLY_REGN& region);

}  // namespace tevk
