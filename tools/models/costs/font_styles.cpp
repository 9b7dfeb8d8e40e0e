/*
 * Judges a font by case-sensitive fragments of its file's name alone, without opening the file.
 */
#include "tools/models/costs/font_styles.h"

namespace tevk {

bool has_fixed_pitch(const std::string& file) {
  return file.find("Mono") != file.npos || file.find("mono") != file.npos;
}

bool leans(const std::string& file) {
  for (const char* name : {"Ital", "ital", "Oblique", "BdIta", "_RI", "BasI"}) {
    if (file.find(name) != file.npos) return true;
  }
  return false;
}

}  // namespace tevk
