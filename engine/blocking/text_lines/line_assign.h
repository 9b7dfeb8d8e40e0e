#pragma once
// Which groups of a region form a text line.
#include <optional>

#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;
class SKEW_LINE_SET;

/// 0: without a census of the heights; 2: by bands along the region's skew.
inline INT_THRESHOLD line_assignment_mode{1};

/// Puts the groups of every region into text lines. Answers the slope of the page's lines, which is measured unless it
/// is known.
double assign_lines(const ISLIST<POLY_REGN>& regions, int resolution, std::optional<double> known_slope = {},
                    SKEW_LINE_SET* page_lines = nullptr);

/// Merges and unmixes lines that were assigned wrongly; answers how many.
int repair_lines(const ISLIST<POLY_REGN>& regions);

/// Orders a region's lines row by row, each from left to right.
void sort_and_merge_lines(POLY_REGN& region);

/// Another order, which rows with gaps may confuse: lines that stand beside each other by their left sides, others by
/// their height.
int compare_lines_vertical(const TEXT_LINE* a, const TEXT_LINE* b);

/// Joins lines of a region that continue each other, at most `reach` apart and `height` high together, and fits them
/// anew. The others get their share of the space between them. Answers whether any were joined.
bool join_and_refit_lines(POLY_REGN& region, int reach, double height);

/// Whether an edge or gap that the page's lines told parts the text between x0 and x1. None does while the assignment
/// doesn't heed them, which is the default.
bool has_separator_between(int x0, int x1, int y0, int y1);

}  // namespace tevk
