#pragma once
// Steps on the text lines of a region that many stages need.
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
class TEXT_LINE;
struct BK_LINE;
struct BK_REGN;

/// Frees the line that the iterator stands on, with its members; the iterator goes on.
void drop_line(POLY_REGN& region, DLIST_ITERATOR<TEXT_LINE>& at);
/// From the first line to the last, both included.
void remove_line_range(POLY_REGN& region, TEXT_LINE* first, const TEXT_LINE* last);
void drop_all_lines(POLY_REGN& region);

/// Puts lines that no other region holds any more behind the region's own.
void take_lines(POLY_REGN& region, DLIST<TEXT_LINE>& lines);

/// Frees a member of one of the line's lists, and lets the line forget it; the iterator goes on.
void drop_member(BK_LINE& line, DLIST_ITERATOR<CHAR_GROUP>& at);

/// What blocking knows of a region. Its line spacing is measured anew when lines that it was taken from are gone.
const BK_REGN& spaced_figures(const POLY_REGN& region);

/// Whether a line of the region reaches into the box.
bool has_line_in(const POLY_REGN& region, const I2BOX& box);

/// The line whose members a group lies among; null when it stands in none.
TEXT_LINE* box_fits_line_band(const CHAR_GROUP& group, const DLIST<TEXT_LINE>& lines);

/// A line without members, as regions without text have them.
TEXT_LINE* make_plain_line(const I2BOX& box);
void add_plain_line(POLY_REGN& region, const I2BOX& box);

}  // namespace tevk
