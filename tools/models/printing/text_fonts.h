#pragma once
#include <string>
#include <vector>

namespace tevk {

/// The font files that models learn the letters of printed text from, always in the same order.
std::vector<std::string> text_fonts();
/// Those, and some more for Greek and Cyrillic letters, which half of them lack.
std::vector<std::string> fonts_of_all_scripts();

}  // namespace tevk
