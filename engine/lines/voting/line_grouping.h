#pragma once
#include "engine/lines/voting/vote_records.h"

namespace tevk {

/// Puts lines together that lie on one line, unless the edge of a zone parts them. The groups are sorted by their place
/// across the axis.
std::vector<LineGroup> group_lines(std::vector<VoteRecord> records, Axis axis, const CImage& image);

}  // namespace tevk
