#pragma once
// Steps that the search for baselines shares: straight fits, distances from a curve, and splitting a line in two.
#include "engine/blocking/block_records.h"

namespace tevk {

/// Fits the line with a slope of its own when it has members enough, otherwise with that of its region.
void fit_straight(BK_LINE& line, const BK_REGN& region);
/// The same for the members of one baseline.
void fit_straight_to(BK_LINE& line, int baseline_index, int member_count, const BK_REGN& region);

/// Notes for each member how far it stands below the curve. Answers the mean distance.
double measure_offsets(const DLIST<COMPONENT_INFO>& infos, const BASELINE_CURVE& curve);

/// Moves the members from this one on into a new line behind the line; both get straight baselines. Null when there is
/// nothing before the member.
TEXT_LINE* split_text_line(DLIST<TEXT_LINE>& lines, TEXT_LINE& line, CHAR_GROUP* member, const BK_REGN& region);

}  // namespace tevk
