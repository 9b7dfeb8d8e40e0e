#pragma once
namespace tevk {

class CLUMP;
class CLUMP_BUCKETS;
class MANWIN;
class POLY_REGN;

/// Takes the region's horizontal rules that text stands right below of, or on from end to end, as belonging to it.
void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid);

/// Takes one line, whatever its direction, as an underline when letters stand close below it, or as crossed when they
/// stand on both sides. Draws the letters near it when there is a window.
enum class LineSides { one, both };
void line_text_on_sides(const CLUMP_BUCKETS& grid, MANWIN* window, CLUMP& line, LineSides sides);

}  // namespace tevk
