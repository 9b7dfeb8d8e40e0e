#pragma once
// Character classes in four degrees of fineness, for statistics over neighbouring characters.
#include <cstdint>

namespace tevk {

struct CharClasses {
  uint8_t shape = 0;   // 25 classes: what kind of character, with 'i', '0' and '1' apart
  uint8_t letter = 0;  // 67 classes: which letter, either case
  uint8_t coarse = 0;  // 35 classes: letter case, digits, single punctuation marks
  uint8_t kind = 0;    // 4 classes: 0 other, 1 space, 2 letter, 3 apostrophe
  friend bool operator==(const CharClasses&, const CharClasses&) = default;
};
CharClasses char_class_lookup(char16_t unit);

/// Too narrow, or too much like other marks on the page, to tell text.
bool is_ambiguous_sign(char16_t unit);

}  // namespace tevk
