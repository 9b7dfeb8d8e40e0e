#pragma once
namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct BK_LINE;
struct BlockingPage;

/// Builds the members that the line's baseline is fitted to: pieces are joined, wide groups count as several. Answers
/// how many of those there are. `typical_height` is the region's.
int make_line_baseboxes(BK_LINE& line, BlockingPage& page, int typical_height);

/// Gives groups that were set aside or held out back to their lines, or lines of their own.
void restore_underlines(BlockingPage& page);

}  // namespace tevk
