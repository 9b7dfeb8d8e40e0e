#pragma once
namespace tevk {

class POLY_REGN;

/// Makes one character of a raised ring, a slash and a lowered ring that reach under each other.
void fix_percent_signs(POLY_REGN& region);

}  // namespace tevk
