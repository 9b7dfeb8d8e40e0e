#pragma once
// The rule lines of a page, made of the pieces that were found.
#include <span>
#include <vector>

#include "host/image/image.h"
#include "host/page/page_line.h"

namespace tevk {

class POLY_REGN;

/// Joins the pieces of a line that small gaps part.
void join_broken_lines(std::vector<RLINE>& lines, int resolution);
/// Makes a double line of two that run side by side, and orders the lines: first the horizontal ones.
void join_double_lines(std::vector<RLINE>& lines);
/// Ends lines at those that cross them, and lengthens them by the sides of boxes that they go on in.
void snap_line_ends(std::vector<RLINE>& lines, std::span<POLY_REGN* const> regions, const Palette* palette);
/// Adds the sides of boxes that have no line of their own.
void add_box_sides(std::vector<RLINE>& lines, std::span<POLY_REGN* const> regions);
void add_frame_edges(std::vector<RLINE>& lines, const tagRECT& rect);

}  // namespace tevk
