#pragma once
// The characters that the cell classifier learns, by code page.
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/fwx/files/character_section.h"
#include "host/text/languages.h"

namespace tevk {

struct CellCharacter {
  char32_t character = 0;
  uint16_t code = 0;             // of the code page; ligatures stand above 255
  uint16_t character_class = 0;  // the code that stands for all of this shape: a cell tells neither size nor place
  double per_thousand = 0;       // characters of running text, roughly
};

/// The class of an l or I that is printed as a plain stroke, which may be either.
constexpr uint16_t kPlainStroke = 261;

/// English letters, figures, marks and ligatures, and what else the languages of a code page have.
class CellAlphabet {
 public:
  /// Capitals come with their small letters.
  CellAlphabet(CodePage page, std::u16string_view others);

  /// In the order of their codes.
  const std::vector<CellCharacter>& characters() const { return characters_; }
  /// How often a class is met, by the character that gave it its code.
  double class_share(uint16_t character_class) const;

  /// What the classifier may answer: all characters, or those of English and of a language.
  FWX_CHARACTERS all() const;
  FWX_CHARACTERS of_language(const LanguageInfo& language) const;

 private:
  template <class IsActive>
  FWX_CHARACTERS characters_where(const IsActive& is_active) const;
  uint8_t capital_of(const CellCharacter& small) const;

  std::vector<CellCharacter> characters_;
};

}  // namespace tevk
