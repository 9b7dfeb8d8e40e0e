#pragma once
namespace tevk {

class CLASSIFIER_SLOT;
struct BK_LINE;

/// Joins the members that are pieces of one character. What comes out is read by the slot, if there is one.
void join_overlapping_members(BK_LINE& line, int typical_height, CLASSIFIER_SLOT* slot);

}  // namespace tevk
