#pragma once
namespace tevk {

class LINE_FINDER;
class SKEW_LINE_SET;

/// Drops text edges that are only gaps of print with fixed pitch, makes rules of edges that lie close together, whose
/// pieces go, and keeps the edges that have white beside them. `slope` is that of the lines.
void settle_text_edges(LINE_FINDER& finder, double slope, SKEW_LINE_SET& lines);

}  // namespace tevk
