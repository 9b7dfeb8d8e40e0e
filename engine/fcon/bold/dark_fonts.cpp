// A font whose letters are all bold has none to compare them with, but it is darker than the rest of the page.
#include <algorithm>
#include <vector>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/peaks.h"
#include "engine/fcon/groups/character_forms.h"
#include "engine/fcon/groups/letter_predicates.h"

namespace tevk {
namespace {

/// How much darker each font's letters are than the page's usual ones of the same characters, in percent of ink.
std::vector<double> darkness_of_fonts(std::span<const FCON_LETTER> letters, std::size_t fonts) {
  std::vector<HISTOGRAM> characters(kCharSlots, HISTOGRAM(1, 100));
  for (const FCON_LETTER& letter : letters)
    if (const auto slot = fcon_char_slot(letter.code)) characters[*slot].add(letter.ink_percent);
  std::vector<double> usual;
  for (const HISTOGRAM& densities : characters) usual.push_back(densities.median());

  std::vector<double> darkness(fonts);
  std::vector<int> counts(fonts);
  for (const FCON_LETTER& letter : letters) {
    const auto slot = fcon_char_slot(letter.code);
    if (!slot || letter.group <= 0 || letter.group >= std::ssize(darkness)) continue;
    darkness[letter.group] += letter.ink_percent - usual[*slot];
    ++counts[letter.group];
  }
  for (std::size_t i = 0; i < fonts; ++i)
    if (counts[i] > 0) darkness[i] /= counts[i];
  return darkness;
}

constexpr int kStrokeKinds = 12;
/// Text of other faces, pitches and slants has other strokes.
int stroke_kind(const FONT_GROUP& font) {
  return 4 * static_cast<int>(font.face) + 2 * (font.slant >= kSlanted) + font.has_fixed_pitch();
}

/// Which fonts have clearly wider strokes for their height than other text of their kind.
std::vector<bool> fonts_with_wide_strokes(std::span<const FCON_LETTER> letters, std::span<const FONT_GROUP> fonts) {
  constexpr int kLeastLetters = 20;
  constexpr double kWider = 1.3;
  std::vector<int> sums(fonts.size());
  std::vector<int> counts(fonts.size());
  for (const FCON_LETTER& letter : letters) {
    if (letter.group <= 0 || letter.group >= std::ssize(fonts) || letter.stroke_width == 0) continue;
    sums[letter.group] += letter.stroke_width;
    ++counts[letter.group];
  }
  std::vector<int> strokes(fonts.size());  // in thousandths of the height of capitals
  std::vector<HISTOGRAM> kinds(kStrokeKinds, HISTOGRAM(1, 1000));
  for (std::size_t i = 1; i < fonts.size(); ++i) {
    const FONT_GROUP& font = fonts[i];
    if (counts[i] == 0 || font.cap_height == 0 || font.x_height == 0) continue;
    strokes[i] = 1000 * sums[i] / (counts[i] * font.cap_height);
    kinds[stroke_kind(font)].add(strokes[i], font.letters);
  }
  std::vector<bool> are_wide(fonts.size());
  for (std::size_t i = 1; i < fonts.size(); ++i)
    are_wide[i] =
        fonts[i].letters >= kLeastLetters && strokes[i] > kWider * kinds[stroke_kind(fonts[i])].fractile(0.25);
  return are_wide;
}

/// Whether a font is bold as a whole. One that much of the page is set in may be a darker regular one; one that most
/// of it is set in has no other to be compared with.
bool is_bold_font(const FONT_GROUP& font, double darkness, int letters_of_page) {
  constexpr int kBoldText = 58;  // percent of ink
  constexpr double kDarker = 6;
  constexpr double kMuchDarker = 9;
  if (2 * font.letters > letters_of_page) return font.ink_percent > kBoldText;
  return darkness >= (12 * font.letters > letters_of_page ? kMuchDarker : kDarker);
}

}  // namespace

void CBold::mark_dark_fonts() {
  const std::span<const FCON_WORD> words = state_.galley.words;
  std::vector<HISTOGRAM> strokes(state_.fonts.size(), HISTOGRAM(1, 100));
  for (const FCON_WORD& word : words)
    if (has_font(word.group)) strokes[word.group].add(word.stroke_width);
  // Where the strokes of words are of two kinds, only the wider ones are bold.
  std::vector<int> thin_strokes;
  for (const HISTOGRAM& counts : strokes) thin_strokes.push_back(two_peak_valley(counts).value_or(-1));

  const std::vector<double> darkness = darkness_of_fonts(letters(), state_.fonts.size());
  const std::vector<bool> are_wide = fonts_with_wide_strokes(letters(), state_.fonts);
  int letters_of_page = 0;
  for (const FONT_GROUP& each : state_.fonts) letters_of_page += each.letters;
  for (FCON_LETTER& letter : letters()) {
    const FONT_GROUP& its_font = font(letter.group);
    if (!has_font(letter.group) || letter.word < 0 || !is_letter_or_digit(letter)) continue;
    const int least_stroke = its_font.is_surely_serif() ? px_.px4 : px_.px5;
    const bool is_dark = is_bold_font(its_font, darkness[letter.group], letters_of_page) &&
                         (letter.stroke_width == 0 || letter.stroke_width >= least_stroke);
    if ((is_dark || are_wide[letter.group]) && words[letter.word].stroke_width > thin_strokes[letter.group] &&
        !letter.status.has(LetterStatus::against_bold))
      letter.status.set(LetterStatus::bold);
  }
}

}  // namespace tevk
