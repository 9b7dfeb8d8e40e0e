#pragma once
// A sign between two words belongs to the one that it stands nearer to.
#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

// Set or take out the spaces between neighbours; both answer whether they made a real one.
bool apply_two_gap_rule(const PathCell& a, const PathCell& b, const PathCell& c, SPACE_EDITS& edits);
/// Two signs in a row.
bool apply_two_gap_rule_across(const PathCell& a, const PathCell& b, const PathCell& c, const PathCell& d,
                               SPACE_EDITS& edits);

}  // namespace tevk
