#pragma once
#include <span>
#include <vector>

#include "host/page/letter.h"

namespace tevk {

/// The letters where they would stand if the lines of the page didn't rise or fall.
std::vector<LETTER> level_letters(std::span<const LETTER> letters);

}  // namespace tevk
