#pragma once
// Small things that belong to the text beside them: rules that a form is filled in on, and rings.
#include "host/base/parameter.h"

namespace tevk {

class CLUMP;
class POLY_REGN;
class TEXT_LINE;
struct BlockingPage;

/// How far a rule may run from the baseline that it continues, in heights of the line.
inline DOUBLE_THRESHOLD regntidy_fillin_baseline_tolerance{0.16};

/// Where a horizontal rule stands to a text line.
struct RuleOffset {
  double above_baseline;  // at the rule's near end, in pixels
  int gap;                // beside the line; negative: their common width
  int line_height;

  /// Whether it begins near the line's end, up to `reach` line heights away.
  bool continues_line(double reach) const { return gap < reach * line_height && -gap < 0.5 * line_height; }
};
RuleOffset rule_offset(const CLUMP& rule, const TEXT_LINE& line);

/// Whether the lines of two regions side by side are parts of a form, with rules to write on between them.
bool form_rows_with_rules(const POLY_REGN& left, const POLY_REGN& right, int resolution);

/// Gives rules that continue a line at its baseline to that line. Those that something else claims are set aside.
void attach_fillin_rules(BlockingPage& page);
/// Joins rings, as a degree sign is one, with the text that ends right before them; answers how many.
int join_ring_marks(BlockingPage& page);

}  // namespace tevk
