#pragma once
// Cuts across the thinnest ink between the paper above and below touching characters.
#include <optional>

#include "engine/chop/cut_window.h"

namespace tevk {

/// The thinnest bridge near the middle of the first character that is expected.
std::optional<CutPath> find_thinnest_bridge(const CutWindow& window, int characters);
/// The bridge that is reached from where the first character should end, as long as bridges get thinner.
std::optional<CutPath> follow_thinner_bridges(const CutWindow& window, int characters);

}  // namespace tevk
