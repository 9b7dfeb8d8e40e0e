#pragma once
#include <string>

namespace tevk {

/// Writes how much ink the letters of known fonts have in print, regular and bold.
void make_known_fonts(const std::string& file);

}  // namespace tevk
