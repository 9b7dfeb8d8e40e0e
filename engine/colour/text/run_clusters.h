#pragma once
#include <span>

#include "engine/colour/text/foreground.h"

namespace tevk {

constexpr int kCellTolerance = 15;

/// Whether two measured colours, so many squared steps apart at most, may be one in print: the channels differ by no
/// more than the tolerance, and not one of them alone is grey.
bool may_be_one_print(RGB8 a, RGB8 b, int farthest, int tolerance);

/// Words that were printed in one colour were measured in many: gives them one.
void consolidate_inks(std::span<FG_RUN> words, bool is_scan);
/// The same for the grounds of a table's cells. `zone_colour` may be undefined.
void consolidate_cells(std::span<FG_RUN> cells, Colour zone_colour, bool is_scan);

}  // namespace tevk
