#pragma once
namespace tevk {

class LINE_FINDER;
class SKEW_LINE_SET;

/// Marks in each cell where text begins and ends beside wide gaps, and the middles of narrow ones.
void find_cell_gaps(LINE_FINDER& finder);

/// Traces common edges of text and columns of gaps down the page. Answers the slope that they share.
double trace_text_edges(const LINE_FINDER& finder, SKEW_LINE_SET& lines);

}  // namespace tevk
