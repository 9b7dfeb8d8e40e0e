#pragma once
namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Whether a line is no more than a bullet, a dash or the like. Marks its group, and gives it a height when it has
/// none.
bool marker_line(POLY_REGN& region, TEXT_LINE& line, int resolution);

}  // namespace tevk
