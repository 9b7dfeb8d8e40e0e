// A font whose letters are all bold has none to compare them with, but it is darker than the rest of the page.
#include <algorithm>
#include <optional>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/peaks.h"
#include "engine/fcon/groups/letter_predicates.h"

namespace tevk {
namespace {

/// How dark the fonts of a page are, in percent of ink.
struct PageInk {
  explicit PageInk(std::span<const FONT_GROUP> fonts) {
    constexpr int kManyLetters = 200;
    constexpr int kDark = 56;
    int ink = 0, letters = 0;
    int lightest = 101, darkest = 0;
    for (const FONT_GROUP& font : fonts) {
      if (font.ink_percent == 0) continue;
      ink += font.ink_percent * font.letters;
      letters += font.letters;
      if (font.letters <= kManyLetters) continue;
      lightest = std::min(lightest, font.ink_percent);
      darkest = std::max(darkest, font.ink_percent);
    }
    if (letters > 0) mean = ink / letters;
    is_dark = mean >= kDark && lightest <= darkest && (lightest + darkest) / 2 >= kDark;
  }

  /// From which density on a font is dark.
  int limit(bool is_small, bool is_italic) const {
    if (is_small) return std::min(mean + (is_italic ? 12 : 10), 59);
    if (is_italic) return std::min(mean + 9, is_dark ? 56 : 55);
    return std::min(mean + 9, is_dark ? 58 : 56);
  }

  int mean = 55;
  bool is_dark = false;
};

}  // namespace

void CBold::mark_dark_fonts() {
  constexpr int kLeastInk = 46;  // percent
  const std::span<const FCON_WORD> words = state_.galley.words;
  std::vector<HISTOGRAM> strokes(state_.fonts.size(), HISTOGRAM(1, 100));
  for (const FCON_WORD& word : words)
    if (has_font(word.group)) strokes[word.group].add(word.stroke_width);
  // Where the strokes of words are of two kinds, only the wider ones are bold.
  std::vector<int> thin_strokes;
  for (const HISTOGRAM& counts : strokes) thin_strokes.push_back(two_peak_valley(counts).value_or(-1));

  const PageInk page(state_.fonts);
  for (FCON_LETTER& letter : letters()) {
    const FONT_GROUP& its_font = font(letter.group);
    if (!has_font(letter.group) || letter.word < 0 || !is_letter_or_digit(letter)) continue;
    const bool is_small = its_font.cap_height > 0 && its_font.cap_height < px_.px26;
    const int least_stroke = its_font.face == 1 ? px_.px4 : px_.px5;
    if (its_font.ink_percent > page.limit(is_small, letter.style.has(LetterStyle::Italic)) &&
        letter.ink_percent >= kLeastInk && words[letter.word].stroke_width > thin_strokes[letter.group] &&
        !letter.status.has(LetterStatus::against_bold) &&
        (letter.stroke_width == 0 || letter.stroke_width >= least_stroke))
      letter.status.set(LetterStatus::bold);
  }
}

}  // namespace tevk
