// For its height, a bold letter has more ink than a regular one of the same character. One letter tells little by that,
// a word much.
#include <array>
#include <vector>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/groups/character_forms.h"
#include "host/base/histogram.h"

namespace tevk {
namespace {

/// Only fonts of one kind are compared: another face or pitch changes the ink as well.
constexpr int kFontKinds = 6;
int kind_of(const FONT_GROUP& font) { return 2 * static_cast<int>(font.face) + font.has_fixed_pitch(); }

/// In thousandths of a square as high as the letter.
int ink_for_height(const FCON_LETTER& letter) { return 1000 * letter.black_pixels / (letter.height * letter.height); }

struct WordInk {
  FCON_WORD* word;
  int ink;
};

/// Turns words over whose ink is nearly that of the other weight, if the two have clearly different ink.
void revise(std::span<const WordInk> words) {
  constexpr int kLeastLetters = 3;  // of words that show what is usual
  constexpr int kLeastWords = 5;
  constexpr double kNearlyThere = 0.75;  // of the way to the other weight
  HISTOGRAM bold(1, 4000), regular(1, 4000);
  for (const auto& [word, ink] : words)
    if (word->alphanumeric >= kLeastLetters) (word->flags.has(WordMark::bold) ? bold : regular).add(ink);
  if (bold.total_count() < kLeastWords || regular.total_count() < kLeastWords) return;
  const double difference = bold.median() - regular.median();
  const auto spread = [](const HISTOGRAM& inks) { return inks.fractile(0.75) - inks.fractile(0.25); };
  if (difference < 1.25 * (spread(bold) + spread(regular))) return;
  for (const auto& [word, ink] : words) {
    const double way_to_bold = (ink - regular.median()) / difference;
    if (way_to_bold > kNearlyThere) word->flags.set(WordMark::bold);
    if (way_to_bold < 1 - kNearlyThere) word->flags.clear(WordMark::bold);
  }
}

}  // namespace

void CBold::revise_by_ink() {
  constexpr int kLeastSamples = 10;  // of a character, to know its usual ink
  const auto character_of = [this](const FCON_LETTER& letter) -> std::optional<int> {
    if (!has_font(letter.group) || shares_box(static_cast<int>(&letter - letters().data()))) return {};
    const std::optional<int> slot = fcon_char_slot(letter.code);
    if (!slot) return {};
    return kind_of(font(letter.group)) * kCharSlots + *slot;
  };
  std::vector<HISTOGRAM> characters(kFontKinds * kCharSlots, HISTOGRAM(1, 2000));
  for (const FCON_LETTER& letter : letters())
    if (const auto character = character_of(letter)) characters[*character].add(ink_for_height(letter));
  std::vector<double> usual;
  for (const HISTOGRAM& ink : characters) usual.push_back(ink.total_count() < kLeastSamples ? 0 : ink.median());

  std::array<std::vector<WordInk>, kFontKinds> words;
  for (FCON_WORD& word : state_.galley.words) {
    double ink = 0;
    int letters = 0;
    for (const FCON_LETTER& letter : state_.galley.letters_of(word))
      if (const auto character = character_of(letter); character && usual[*character] > 0) {
        ink += ink_for_height(letter) / usual[*character];
        ++letters;
      }
    if (letters > 0) words[kind_of(font(word.group))].push_back({&word, static_cast<int>(1000 * ink / letters)});
  }
  for (const std::vector<WordInk>& of_kind : words) revise(of_kind);
}

}  // namespace tevk
