#pragma once
#include "host/image/cell_values.h"
#include "host/image/image.h"

namespace tevk {

/// Shaded and coloured grounds are printed as fine dots. Smooths them away, wherever a grey image has any, so that the
/// letters on them stand on an even ground.
void smooth_printed_dots(CImage& grey);

/// Letters on dots hide them: gives the blocks with letters the dots of those around.
constexpr int kDotBlock = 16;  // pixels a side
CellValues with_letters_on_dots(const CellValues& sizes);
/// Smooths the blocks with dots: 1 to 4 tell their size, 0 that there are none.
void smooth_dotted_blocks(CImage& grey, const CellValues& sizes);

}  // namespace tevk
