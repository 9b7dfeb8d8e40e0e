#pragma once
// What the gaps beside letters are measured on.
#include <string>

namespace tevk {

constexpr int kMeasuredEm = 160;  // pixels
constexpr double kUsualEm = 44;   // of printed text at the page's usual resolution

/// By the names of font files.
bool has_fixed_pitch(const std::string& file);
bool leans(const std::string& file);

}  // namespace tevk
