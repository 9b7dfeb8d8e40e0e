#pragma once
#include <span>
#include <string>

#include "tools/models/language/prose.h"
#include "tools/models/numbers/random.h"

namespace tevk {

/// Prose with figures, codes and capitals between its words, as letters, tables and reports have them.
Prose with_figures(std::span<const std::u16string> prose, Random& random);

}  // namespace tevk
