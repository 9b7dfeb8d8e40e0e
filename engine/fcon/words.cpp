#include "engine/fcon/words.h"

#include <algorithm>

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

std::span<const FCON_LETTER> letters_of(const GALLEY& galley, const FCON_WORD& word) {
  return galley.batch().subspan(word.first, word.letters);
}

}  // namespace

bool build_fcon_word(GALLEY&, int, int&, FCON_WORD&) { return false; }

int previous_word_in_line(const GALLEY& galley, int word) {
  const bool inside = word > 0 && word < static_cast<int>(galley.words.size());
  return inside && !galley.words[word].flags.has(WordMark::line_start) ? word - 1 : -1;
}

int next_word_in_line(const GALLEY& galley, int word) {
  const bool inside = word >= 0 && word + 1 < static_cast<int>(galley.words.size());
  return inside && !galley.words[word].flags.has(WordMark::line_end) ? word + 1 : -1;
}

int word_code_count(const GALLEY& galley, const FCON_WORD& word, uint16_t code) {
  return static_cast<int>(std::ranges::count(letters_of(galley, word), code, &FCON_LETTER::code));
}

int word_digit_count(const GALLEY& galley, const FCON_WORD& word) {
  return static_cast<int>(std::ranges::count_if(
      letters_of(galley, word), [](const FCON_LETTER& letter) { return engine_code_kind(letter.code) & kDigitCode; }));
}

}  // namespace tevk
