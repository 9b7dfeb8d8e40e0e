#pragma once
#include "engine/soft/strip_network.h"
#include "tools/models/soft/strip_samples.h"

namespace tevk {

/// A network that knows the middles of letters.
StripNetwork learn_columns(const std::vector<StripColumn>& columns, std::span<const int> hidden_units);

/// Teaches it to spell texts, wherever it sees their letters.
void learn_texts(StripNetwork& network, const std::vector<StripText>& texts);

}  // namespace tevk
