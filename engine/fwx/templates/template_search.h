#pragma once
// Reads a cell by comparing it with prototypes.
#include <vector>

#include "engine/fwx/fwx_types.h"

namespace tevk {

/// A class whose prototypes are near the cell.
struct FWX_MATCH {
  uint16_t character_class = 0;
  int score = 0;
  uint8_t size_class = 0;      // of the prototype
  uint8_t size_tolerance = 0;  // how far a cell's may be from it without loss
};
struct FWX_MATCHES {
  int best_score() const { return matches.empty() ? 0 : matches.front().score; }

  std::vector<FWX_MATCH> matches;  // a class once, the best first
  int floor = 0;                   // how far below the best a match may be to become a candidate
  bool by_network = false;         // a network had its say
  bool no_letter = false;          // and said this
};

/// On coarse pages prototypes may differ more, and networks aren't asked.
bool fwx_reads_coarse_page();

/// Compares the cell, and a thinner one when it looks bold. Answers the best score.
int fwx_search_templates(const FWX_CELL& cell, FWX_MATCHES& found);

}  // namespace tevk
