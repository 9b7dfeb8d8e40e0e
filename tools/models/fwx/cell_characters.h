#pragma once
// The Western characters that the cell classifier learns.
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/fwx/character_section.h"

namespace tevk {

struct CellCharacter {
  char32_t character = 0;
  uint16_t code = 0;             // of the code page; ligatures stand above 255
  uint16_t character_class = 0;  // the code that stands for all of this shape: a cell tells neither size nor place
  double per_thousand = 0;       // characters of running text, roughly
};
const std::vector<CellCharacter>& cell_characters();

/// The class of an l or I that is printed as a plain stroke, which may be either.
constexpr uint16_t kPlainStroke = 261;

/// How often a class is met, by the character that gave it its code.
double class_share(uint16_t character_class);

/// What the classifier may answer: all characters, or those of English and some more letters.
FWX_CHARACTERS all_characters();
FWX_CHARACTERS language_characters(std::u16string_view letters);

}  // namespace tevk
