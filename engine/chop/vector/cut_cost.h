#pragma once
// What a cut between two chops costs: its length across the stroke, and how well the outlines on both sides lead into
// it.
#include <cstdlib>
#include <span>

#include "engine/model/cuts/chop.h"

namespace tevk {

class ChopArcs;

/// What lengths and directions are measured by.
struct CutFrame {
  int height = 1;   // of small letters, in pixels; at least 1
  I2COORD slant{};  // the direction of upright strokes, upwards
};

/// How far b turns from a: -2 back over the left, 0 straight on, 2 back over the right. 0 when one of them is empty.
float turn_measure(I2COORD a, I2COORD b);
/// Whether an outline would turn back to the left on its way into a cut or out of it.
bool is_sharp_bend(I2COORD a, I2COORD b);

/// The squared length of a cut by its parts along the slant and across it, in which the latter counts more.
int slanted_length(I2COORD cut, int along, int across, const CutFrame& frame);
/// The same; -1 when the cut leans too far from the slant.
inline int cut_deviation_cost(I2COORD cut, int side, const CutFrame& frame) {
  const int upwards = cut.x * frame.slant.x + cut.y * frame.slant.y;
  const int along = side > 0 ? -upwards : upwards;
  const int across = std::abs(cut.x * frame.slant.y - cut.y * frame.slant.x);
  return across > along ? -1 : slanted_length(cut, along, across, frame);
}
/// How much the shape of the outlines at both ends makes a cut cheaper (below 1) or dearer.
float cut_factor(const CHOP& from, const CHOP& to, const CutFrame& frame);

/// The cost of a cut to another chop; -1 when it leans too far from the slant.
int pair_cost(const CHOP& chop, const CHOP& far_chop, const CutFrame& frame);

struct ChainCost {
  int cost = 0;      // INT_MAX when the chain leans too far from the slant
  int pair_sum = 0;  // of its pairs' own costs

  bool operator<(const ChainCost& b) const { return cost != b.cost ? cost < b.cost : pair_sum < b.pair_sum; }
};
ChainCost chain_cost(const CHOP& chop, const CutFrame& frame, const ChopArcs& arcs);
/// The same for a chain that isn't linked yet: a chop, its partner, the next chop, its partner ... One that costs more
/// than `most` may count as leaning too far.
ChainCost chain_array_cost(std::span<CHOP* const> chain, int most, const CutFrame& frame, const ChopArcs& arcs);

/// Sets the cost and the value of the cut that begins at a chop.
void score_chop(CHOP& chop, const CutFrame& frame);
/// The same for all chops of an outline and of those in it.
void score_outline_chops(POLY_STEP& outline, const CutFrame& frame);

}  // namespace tevk
