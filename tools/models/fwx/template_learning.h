#pragma once
#include <span>
#include <vector>

#include "engine/fwx/fwx_types.h"
#include "tools/models/fwx/cell_samples.h"

namespace tevk {

/// Prototypes, about `count`, that tell the classes of the letters apart. Frequent classes come first: of equally good
/// ones the earlier wins.
std::vector<FWX_PROTOTYPE> learn_templates(std::span<const CellSample> samples, int count,
                                           const CellAlphabet& alphabet);

}  // namespace tevk
