/*
 * Checks words that pass for bold against the other words of their font. WordsByFont first joins
 * fonts of one size and face, so that the regular and the bold words of a text share their counts.
 * CBold::verify_by_fonts then fills the histograms, picks the candidates, and takes bold away
 * where strokes, neighbours and density don't support it. Each step needs the complete counts of
 * the one before.
 */
#include "engine/fcon/bold/word_fonts.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "engine/fcon/bold/word_neighbours.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/words.h"

namespace tevk {
namespace {

bool has_heights(const FONT_GROUP& font) { return font.cap_samples != 0 || font.x_samples != 0; }

// A height of 0 is unknown and agrees with every other. Capitals must agree within px2. If the
// small letters don't, the fonts still match when their ink differs by 8 percent or more and the
// darker one's small letters are at most px3 higher.
bool have_one_size(const FONT_GROUP& a, const FONT_GROUP& b, const BOLD_LENGTHS& px) {
  const auto are_close = [&](int height, int other) {
    return height == 0 || other == 0 || std::abs(height - other) <= px.px2;
  };
  if (!are_close(a.cap_height, b.cap_height)) return false;
  if (are_close(a.x_height, b.x_height)) return true;
  // The small letters of a bold font may be a little higher.
  if (std::abs(a.ink_percent - b.ink_percent) < 8) return false;
  const bool is_first_darker = a.ink_percent > b.ink_percent;
  const FONT_GROUP& dark = is_first_darker ? a : b;
  const FONT_GROUP& light = is_first_darker ? b : a;
  return dark.cap_height - light.cap_height <= px.px2 && dark.x_height - light.x_height <= px.px3;
}

enum class FontVerdict { unknown, regular, bold };

/// What the strokes of its font's other words say of a word that passes for bold.
FontVerdict verdict_of_strokes(const FCON_WORD& word, const FontWords& font, bool is_larger_print, int capital_i) {
  const int stroke = word.stroke_width;
  const int regular = font.regular_strokes.mode();
  const int bold = font.bold_strokes.mode();
  // Strokes at least two wider than the usual regular ones settle it, as do eight bold letters.
  if (stroke > regular + 1 || word.bold >= 8) return FontVerdict::bold;
  // Words with five to seven bold letters get here; each of their letters must be bold.
  if (word.bold >= 5 && word.bold == word.alphanumeric && capital_i < 4 && is_larger_print) return FontVerdict::bold;

  const int words = font.candidates + font.others;
  // Where 7 of 10 words are candidates, the few others are no measure for what is regular.
  if (10 * font.candidates >= 7 * words) return FontVerdict::unknown;
  if (stroke > 0 && bold > 0 && regular >= bold && words > 20) return FontVerdict::regular;
  const int largest_share = is_larger_print ? 35 : 20;  // percent
  const bool are_too_many = words > 40 && 100 * font.candidates > largest_share * words;
  // Bold strokes just one wider than regular ones are doubtful when too many words have them: in
  // small print, 11 candidates of 50 words are 22 percent and exceed the 20.
  return bold == regular + 1 && are_too_many ? FontVerdict::regular : FontVerdict::unknown;
}

/// Whether regular words have strokes as wide as the font's bold ones.
bool strokes_tell_nothing(const FCON_WORD& word, const FontWords& font) {
  const int words = font.candidates + font.others;
  const int stroke = word.stroke_width;
  const int bold = font.bold_strokes.mode();
  // In a font of 40 words, at least 16 regular ones must have the usual bold stroke width. The
  // word's own width must also occur in more than 4 regular words, or be no wider than their usual
  // one.
  return std::abs(stroke - bold) <= 1 && font.regular_strokes.count(bold) >= words * (words < 20 ? 5 : 4) / 10 &&
         (font.regular_strokes.count(stroke) > std::min(words / 10, 15) ||
          (stroke >= 1 && stroke <= font.regular_strokes.mode()));
}

/// Whether it consists of characters that have one kind of strokes: few regular ones pass for bold.
bool has_telling_letters(std::span<const FCON_LETTER> letters) {
  int capitals = 0, serif_y = 0;
  for (const FCON_LETTER& letter : letters) {
    capitals += is_capital(letter) && !letter.status.has(LetterStatus::weight_unknown);
    serif_y += letter.code == 'y' && letter.style.has(LetterStyle::Serif);
  }
  // In longer words more than half the letters must be such capitals or a 'y' with serifs. In
  // words of one or two letters, capitals don't count and one such 'y' is enough.
  return letters.size() > 2 ? 2 * (capitals + serif_y) > static_cast<int>(letters.size()) : serif_y > 0;
}

}  // namespace

bool is_number(const GALLEY& galley, const FCON_WORD& word) {
  return 2 * word_digit_count(galley, word) > word.alphanumeric;
}

// largest_ has at least one place, so that group 0 can be looked up even without fonts. words_
// takes its size from largest_ and must be declared after it.
WordsByFont::WordsByFont(const FCON_STATE& state, const BOLD_LENGTHS& px)
    : galley_(state.galley), largest_(std::max<std::size_t>(state.fonts.size(), 1)), words_(2 * largest_.size()) {
  const std::vector<FONT_GROUP>& fonts = state.fonts;
  std::iota(largest_.begin(), largest_.end(), 0);
  const int count = static_cast<int>(fonts.size());
  for (int i = 1; i < count; ++i) {
    const FONT_GROUP& font = fonts[i];
    // A font that has joined another one is skipped. One without a known face can't start a group,
    // but can join one below.
    if (largest_[i] != i || font.face == FaceForm::none || !has_heights(font)) continue;
    for (int j = i + 1; j < count; ++j) {
      const FONT_GROUP& other = fonts[j];
      const bool has_same_face = other.face == FaceForm::none || other.face == font.face;
      if (!has_heights(other) || !has_same_face || !have_one_size(font, other, px)) continue;
      const int largest = largest_[i];
      if (other.letters > fonts[largest].letters) {
        // All fonts that pointed to the former largest must move along. With 300, 500 and 100
        // letters in like fonts 1, 2 and 3, font 2 takes over font 1, then font 3 joins font 2.
        std::ranges::replace(largest_, largest, j);
      } else {
        largest_[j] = largest;
      }
    }
  }
}

void CBold::verify_by_fonts(WordsByFont& fonts) {
  GALLEY& galley = state_.galley;
  std::vector<int> candidates;
  const int words = static_cast<int>(galley.words.size());
  for (const FCON_WORD& word : galley.words) {
    FontWords& font = fonts.of(word);
    if (word.flags.has(WordMark::bold)) {
      font.bold_strokes.add(word.stroke_width);
    } else {
      font.regular_strokes.add(word.stroke_width);
      font.regular_densities.add(word.ink_percent);
    }
  }
  for (int i = 0; i < words; ++i) {
    FCON_WORD& word = galley.words[i];
    FontWords& its_font = fonts.of(word);
    // Words in bold lines, in large print, and a last word that is nothing but digits keep their
    // weight without a check.
    bool is_candidate = word.flags.has(WordMark::bold) && !word.flags.has(WordMark::bold_line) &&
                        font(word.group).cap_height < px_.px40 &&
                        !(i == words - 1 && word_digit_count(galley, word) == word.letters);
    // A number must have more ink than is usual for its font's regular numbers; other words may
    // have up to 4 percent less.
    const int least_ink = its_font.regular_densities.mode() + (is_number(galley, word) ? 3 : -5);
    if (!word.flags.has(WordMark::bold) && its_font.regular_strokes.mode() >= 3 &&
        word.stroke_width > its_font.regular_strokes.mode() + 1 && word.ink_percent > least_ink) {
      word_bold_vote(word);
      is_candidate = true;
    }
    ++(is_candidate ? its_font.candidates : its_font.others);
    if (is_candidate) candidates.push_back(i);
  }

  // Starts only now because the verdicts depend on the share of candidates, which the loop above
  // has to finish counting.
  for (const int i : candidates) {
    FCON_WORD& word = galley.words[i];
    const FontWords& its_font = fonts.of(word);
    const FontVerdict verdict =
        verdict_of_strokes(word, its_font, font(word.group).cap_height > px_.px20, word_code_count(galley, word, 'I'));
    if (verdict == FontVerdict::bold) continue;
    if (verdict == FontVerdict::unknown) {
      if (is_in_table(word) && 2 * word_digit_count(galley, word) > word.letters) continue;
      // When strokes tell nothing, the word loses its bold without the tests below, which could
      // otherwise save it.
      if (!strokes_tell_nothing(word, its_font)) {
        const NearestWords nearest = nearest_words(galley, i);
        const std::span<const FCON_LETTER> its_letters = state_.galley.letters_of(word);
        if (nearest.are_bold() || its_letters[0].style.has(LetterStyle::Italic) || has_telling_letters(its_letters))
          continue;
        const int as_dark = its_font.regular_densities.range_count(word.ink_percent - 5, word.ink_percent + 5);
        // The word stays bold if its ink is unusual for regular words. With 30 words in the font,
        // 11 regular ones within 5 percent of its ink are enough to go on, 10 are not.
        if (3 * as_dark <= its_font.candidates + its_font.others || word.alphanumeric < 2) continue;
      }
    }
    word_not_bold_vote(word);
  }
}

}  // namespace tevk
