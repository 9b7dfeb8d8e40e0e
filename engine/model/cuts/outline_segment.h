#pragma once
// Pieces of an outline that was cut open, and how they become closed outlines again.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/model/cuts/chop.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_STEP;

/// One end of an open chain. Where the chain begins stands its body, which holds the steps; the other end is a record
/// of its own, and each is the other's partner.
class OUTLINE_SEGMENT : public SLIST_PTR {
 public:
  OUTLINE_SEGMENT() = default;
  OUTLINE_SEGMENT(const OUTLINE_SEGMENT&) = delete;
  OUTLINE_SEGMENT& operator=(const OUTLINE_SEGMENT&) = delete;

  I2COORD point;
  float key = 0;  // its place along the cut; lists of segments are ordered by it
  OUTLINE_SEGMENT* partner = nullptr;

  // Of a body
  bool is_body = false;
  std::vector<uint8_t> steps;  // direction codes
  OwnedChops chops;            // copies of the outline's, their steps counted from the body's first
};

/// Where an outline is cut open: the point from which a step leaves, and its place along the cut.
struct OutlineBreak {
  int step = 0;
  I2COORD point{};
  float key = 0;
};
/// Makes the pair for the steps from one break up to another, round the outline's start if need be, and nothing when
/// both are at one step. Both lists may be the same one.
void add_outline_segment_pair(POLY_STEP& outline, const OutlineBreak& from, const OutlineBreak& to,
                              SLIST<OUTLINE_SEGMENT>& bodies, SLIST<OUTLINE_SEGMENT>& ends);
void free_outline_segments(SLIST<OUTLINE_SEGMENT>& segments);

/// Joins two chains, or closes one whose ends they are; one of the two is a body, the other an end. Frees both, which
/// are in no list. Answers the closed outline, null when there is none.
std::unique_ptr<POLY_STEP> connect_segments(OUTLINE_SEGMENT* a, OUTLINE_SEGMENT* b);

/// Unlinks the chops of an outline, or of a piece, that is about to be freed from all others.
void detach_outline_chops(DLIST<CHOP>& chops);

}  // namespace tevk
