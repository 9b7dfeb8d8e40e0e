#pragma once
// What lies around a letter on its page.
#include <span>

#include "host/base/geometry.h"
#include "host/page/letter.h"

namespace tevk {

class CPage;

struct LetterSize {
  int width;
  int height;
};

/// The mean of the letter and those next to it in its zone.
LetterSize mean_letter_size(std::span<const LETTER> letters, int index);

/// The rectangle of the letter's zone that holds its centre; otherwise the whole zone.
tagRECT area_of_letter(const CPage& page, const LETTER& letter);

bool is_in_table_zone(const CPage& page, const LETTER& letter);

inline bool ends_word(const LETTER& letter) { return letter.ends.has_any(Flags(LetterEnd::Line) | LetterEnd::Word); }

/// An underline without dashes has the length and gap 0.
struct Dashes {
  uint8_t length = 0;
  uint8_t gap = 0;
};
inline void set_dashes(LETTER& letter, Dashes dashes) {
  letter.dash_length = dashes.length;
  letter.dash_gap = dashes.gap;
}
inline void set_underline(LETTER& letter, Dashes dashes) {
  letter.style.set(LetterStyle::Underlined);
  set_dashes(letter, dashes);
}
inline void clear_underline(LETTER& letter) {
  letter.style.clear(LetterStyle::Underlined);
  set_dashes(letter, {});
}

}  // namespace tevk
