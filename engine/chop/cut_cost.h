#pragma once
// What a cut between two chops costs: its length across the stroke, and how well the outlines on both sides lead into
// it.
#include <optional>
#include <span>

#include "engine/model/cuts/chop.h"

namespace tevk {

class CHOICE;

/// What lengths and directions are measured by.
struct CutFrame {
  int height = 0;   // of small letters, in pixels
  I2COORD slant{};  // the direction of upright strokes, upwards
};

/// The cost of a cut to another chop, by default the partner; below 0 when it runs too far from the slant.
int pair_cost(const CHOP& chop, const CutFrame& frame, const CHOP* far_chop = nullptr);

struct ChainCost {
  int cost = 0;      // INT_MAX when the chain runs too far from the slant
  int pair_sum = 0;  // of its pairs' own costs
};
ChainCost chain_cost(const CHOP& chop, const CutFrame& frame);
/// The same for a chain that isn't linked yet: a chop, its partner, the next chop, its partner ...
ChainCost chain_array_cost(std::span<CHOP* const> chain, const CutFrame& frame);
/// How far the outline beside the cut reaches over it, in pixels.
int chain_overlap(const CHOP& chop, const CHOP& chain_end);

void score_chop(CHOP& chop, const CutFrame& frame);

// For the chops of an outline and of all outlines in it.
void set_chop_boxes(POLY_STEP& outline);
void score_outline_chops(POLY_STEP& outline, const CutFrame& frame);

// For the chops of the outline alone.
void set_chop_overlaps(POLY_STEP& outline);
/// Scores each cut as one through a character of that reading.
void classify_outline_chops(POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame);

}  // namespace tevk
