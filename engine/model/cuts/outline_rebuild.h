#pragma once
// Makes whole characters of the pieces that a removed rule line leaves along its two edges.
#include <memory>

#include "engine/model/cuts/outline_segment.h"

namespace tevk {

class POLY_BASE;

struct RebuiltOutlines {
  I2COORD direction{};          // of the rule line
  I2COORD page_size{};          // outlines that reach beyond it are dropped
  POLY_BASE* parent = nullptr;  // of the new outlines
};
/// Joins the pieces along both edges, each with the one it belongs to, and appends the closed outlines to the list.
/// Pieces that find no other stay where they are.
void rebuild_outlines_from_segments(SLIST<OUTLINE_SEGMENT>& edge, SLIST<OUTLINE_SEGMENT>& opposite_edge,
                                    const RebuiltOutlines& how, DLIST<POLY_BASE>& outlines);

/// Joins all pieces of one stretch to a single outline; null when that isn't possible.
std::unique_ptr<POLY_STEP> join_segment_lists(SLIST<OUTLINE_SEGMENT>& edge, SLIST<OUTLINE_SEGMENT>& opposite_edge);

}  // namespace tevk
