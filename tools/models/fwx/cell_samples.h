#pragma once
// Printed letters as the cell classifier sees them.
#include <vector>

#include "engine/fwx/networks/cell_features.h"
#include "engine/fwx/templates/cell_template.h"
#include "tools/models/fwx/cell_characters.h"

namespace tevk {

struct CellSample {
  FWX_TEMPLATE bits;
  uint16_t character_class = 0;
  int size_class = 0;
  int rows = 0;
  FWX_FEATURES features{};  // only for networks
};

/// How a batch of letters is printed. Lengths in 1/64 pixel, ink up to 255.
struct CellPrinting {
  int least_em = 25 * 64;
  double em_doublings = 2.14;  // from the least to the largest
  int most_blur = 64;
  int least_threshold = 51;
  int most_threshold = 204;
  int most_noise = 31;
  double prints = 14;  // in each font, of a character with 5 of 1,000 in text
  uint64_t seed = 0;
  bool for_networks = false;
};

/// Prints the characters in each font, frequent ones more often, each time with other flaws.
std::vector<CellSample> print_cells(const std::vector<CellCharacter>& characters, const CellPrinting& style);

/// Letters, figures and marks of running text as poor scans bring them, and for networks also cells in which several
/// touch. So many pages for each font.
std::vector<CellSample> scan_cells(const std::vector<CellCharacter>& characters, int pages, const CellPrinting& style);

/// Cells that hold no letter, as they come from wrong cuts: two letters, or a part of one. So many for each font.
std::vector<CellSample> print_wrong_cells(int count, const CellPrinting& style);

}  // namespace tevk
