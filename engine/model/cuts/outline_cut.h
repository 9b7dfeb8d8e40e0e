#pragma once
// Cuts an outline, with the holes in it, in two.
#include <memory>

#include "engine/model/cuts/chop.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_STEP;

/// The outlines on both sides of a cut, as seen along its side vector. Who asks for them owns them.
struct CutSides {
  DLIST<POLY_BASE> left;
  DLIST<POLY_BASE> right;
};

/// A straight cut from `start` to `start` + `vector`. `side` decides where an outline goes that isn't cut.
struct OutlineCut {
  I2COORD start;
  I2COORD vector;
  I2COORD side;
};
/// Adds what becomes of the outline to the sides. One that the cut doesn't part goes to one side whole; so do holes,
/// each as an outline of its own.
void cut_outline_along_line(std::unique_ptr<POLY_STEP> outline, const OutlineCut& cut, CutSides& sides);

/// The same along a chain of chops, in its order, which their values tell afterwards. False, and the outline stays
/// whole, when the first chop doesn't lie on it.
bool cut_outline_at_chops(std::unique_ptr<POLY_STEP> outline, DLIST<CHOP>& chain, I2COORD side, CutSides& sides);

}  // namespace tevk
