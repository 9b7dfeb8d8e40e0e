#pragma once
#include <string>
#include <vector>

namespace tevk {

/// The font files that models learn the letters of printed text from, always in the same order.
std::vector<std::string> text_fonts();

}  // namespace tevk
