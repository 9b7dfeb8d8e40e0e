#pragma once
// The heights of small and tall letters in each line.
#include "engine/model/groups/line_rows.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct TEXT_SIZE;

/// Measures the regions that haven't been measured yet, and gives every group the rows of its line.
void make_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes);
/// Finds heights for lines without any.
void settle_region_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes);

/// The rows of text of a size that stands on a base row.
LineRows rows_above(double base, const TEXT_SIZE& size);

/// Hands the line's size on to its members and their groups.
void apply_line_metrics(TEXT_LINE& line);
void apply_region_line_metrics(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
