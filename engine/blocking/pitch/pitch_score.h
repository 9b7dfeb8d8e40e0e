#pragma once
#include <optional>

namespace tevk {

class POLY_REGN;

/// How much the advances from character to character vary in the cells of the region, in percent of their mean. None
/// when there are too few.
std::optional<double> pitch_score(const POLY_REGN& region);

}  // namespace tevk
