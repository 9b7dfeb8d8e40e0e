#pragma once
// What a cut looks like: the shape of the outlines at both ends, and what it crosses. A table made from known text
// tells how often such a cut has parted two characters.
#include "engine/chop/tree_key.h"
#include "engine/chop/vector/cut_cost.h"

namespace tevk {

class CHOICE;

TREE_KEY cut_feature(const CHOP& chop, const CutFrame& frame);

/// Looks a cut up as one through a character of that reading, and keeps the answer with its chop.
void classify_chop(CHOP& chop, const CHOICE& reading, const CutFrame& frame);
void classify_outline_chops(const POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame);

}  // namespace tevk
