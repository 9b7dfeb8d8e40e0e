#pragma once
#include "host/base/histogram.h"

namespace tevk {

/// How the densities of one character in one font lie, in percent of ink.
struct DENSITY_CUT {
  // The lowest and the highest one, but for single letters far away from the others
  int low;
  int high;
  int position = -1;       // the last place of the widest gap
  int gap = -1;            // its width
  bool separates = false;  // there are dark letters and light ones: the dark ones lie above the position
};

/// `letters` are counted by their densities. Only gaps as wide as `least_gap` separate them for sure.
DENSITY_CUT fcon_density_cut(const HISTOGRAM& letters, int least_gap, bool is_capital);

}  // namespace tevk
