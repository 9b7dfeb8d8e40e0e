/*
 * Cuts the letters of a PDF page into words and measures each as if it stood upright. The
 * constructor passes the letters through add, which turns their coordinates, to widen, which joins
 * them.
 */
#include "host/page/drawn_words.h"

#include <algorithm>

namespace tevk {

DrawnWord::DrawnWord(std::span<const LETTER> of, int quarter_turns) : letters(of), turns(quarter_turns) {
  for (const LETTER& letter : letters) add(letter);
}

void DrawnWord::add(const LETTER& letter) {
  switch (turns) {
    case 1:
      // Negated sides keep the order of upright text: a letter from 100 to 120 across the page
      // lies from -120 to -100 in height.
      return widen(letter, letter.top, letter.bottom(), -letter.right(), -letter.left);
    case 2:
      return widen(letter, -letter.right(), -letter.left, -letter.bottom(), -letter.top);
    case 3:
      return widen(letter, -letter.bottom(), -letter.top, letter.left, letter.right());
    default:
      // Font size rather than ink gives the height: baseline 200 and size 28 give 172 to 204, for
      // a comma as for a capital.
      return widen(letter, letter.left, letter.right(), letter.baseline - letter.font_size,
                   letter.baseline + letter.font_size / 7);
  }
}

void DrawnWord::widen(const LETTER& letter, int from, int to, int above, int below) {
  left = std::min(left, from);
  right = std::max(right, to);
  // Among equally large letters the first one counts.
  if (letter.font_size <= capital) return;  // the largest letter tells the line
  top = above;
  bottom = below;
  capital = letter.font_size;
}

I2BOX DrawnWord::ink() const {
  I2BOX ink;
  for (const LETTER& letter : letters) ink |= letter.box();
  return ink;
}

std::vector<DrawnWord> words_of(const PdfPageInfo& pdf) {
  const std::span<const LETTER> letters = pdf.letters.GetText();
  const auto turns_of = [&pdf](std::size_t i) { return pdf.quarter_turns.empty() ? 0 : pdf.quarter_turns[i]; };
  std::vector<DrawnWord> words;
  // A word has at least one letter, which tag() relies on.
  for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
    const auto goes_on = [&](std::size_t i) {
      return letters[i].space_count == 0 && letters[i].zone == letters[begin].zone && turns_of(i) == turns_of(begin);
    };
    for (end = begin + 1; end < letters.size() && goes_on(end);) ++end;
    words.emplace_back(letters.subspan(begin, end - begin), turns_of(begin));
  }
  return words;
}

}  // namespace tevk
