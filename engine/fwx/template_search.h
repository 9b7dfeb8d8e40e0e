#pragma once
// Reads a cell by comparing it with prototypes.
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// A prototype near the cell.
struct FWX_MATCH {
  const FWX_PROTOTYPE* prototype = nullptr;
  uint16_t code = 0;
  int score = 0;
  int distance = 0;
  int group = 0;  // of templates
};
struct FWX_MATCHES {
  std::vector<FWX_MATCH> matches;  // the best first
  int spread = 0;                  // how far the cell's ink reaches into its corners
  bool rejected = false;           // by a network
};

/// Finds the cell's readings among the prototypes and adds them to its candidates; whether the cell looks like
/// one of the strokes that are hard to tell apart.
bool fwx_template_classify(FWX_CELL& cell);

/// Makes characters of the classes that matched.
void fwx_candidates_expand(FWX_CELL& cell, const FWX_MATCHES& matches, int least_score);
/// Decides between full stop and comma; answers the best score.
int fwx_dot_comma_rule(FWX_CELL& cell);

}  // namespace tevk
