/*
 * Puts raised numbers from 1 to 99 behind about one word in forty, drawn from the caller's random
 * numbers, so that the same state gives the same notes.
 */
#include "tools/models/costs/note_numbers.h"

#include "host/text/characters.h"
#include "tools/models/printing/printed_page.h"

namespace tevk {
namespace {

constexpr int kWordsToANote = 40;

/// Most texts have few notes.
std::u16string make_number(Random& random) {
  const int number = random.between(1, random.between(0, 1) ? 9 : 99);
  std::u16string figures;
  if (number > 9) figures += kRaisedFigures[number / 10];
  return figures += kRaisedFigures[number % 10];
}

}  // namespace

Prose with_note_numbers(Prose prose, Random& random) {
  for (std::u16string& paragraph : prose) {
    std::u16string text;
    const auto end_word = [&] {
      // Runs before the space is added, so the last code is still the word's own. Behind a digit,
      // a raised figure would look like a part of the number.
      if (!text.empty() && !ChrUIsDigit(text.back()) && random.one_in(kWordsToANote)) text += make_number(random);
    };
    for (const char16_t code : paragraph) {
      if (code == u' ') end_word();
      text += code;
    }
    // The last word has no space behind it that would end it.
    end_word();
    paragraph = std::move(text);
  }
  return prose;
}

}  // namespace tevk
