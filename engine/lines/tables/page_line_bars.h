#pragma once

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Whether a piece stands where the page has a line between two columns of a table. Only when tables are to be found
/// by the page's lines.
bool is_table_rule_bar(const POLY_BASE& piece, const PIXELS& image);

}  // namespace tevk
