/*
 * Carries the fonts found for a batch over to the page's letters, and then lets spaces take after
 * their neighbours. write_back_batch goes first, since the spaces copy what the letters have by
 * then. `attributes` chooses what is written; the steps of write_letter build on each other and
 * keep their order. Spaces at the head of a line can be reached by both functions for spaces, so
 * the later call decides their look.
 */
#include "engine/fcon/write_back.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/letter_predicates.h"

namespace tevk {
namespace {

using Style = Flags<LetterStyle>;

/// Sets one bit of a pair and clears the other.
void set_one_of(Style& style, LetterStyle yes, LetterStyle no, bool is_yes) {
  style.set(yes, is_yes);
  style.set(no, !is_yes);
}

void write_face(LETTER& letter, const FCON_LETTER& found, const FONT_GROUP& font) {
  if (font.face != FaceForm::none) {
    set_one_of(letter.style, LetterStyle::Serif, LetterStyle::SansSerif, font.face == FaceForm::serif);
  }
  // Written after the font's face, so what the letter's line says overrules it. With both bits
  // set, serif wins.
  const bool has_serifs = found.line_style.has(LetterStyle::Serif);
  if (has_serifs || found.line_style.has(LetterStyle::SansSerif)) {
    set_one_of(letter.style, LetterStyle::Serif, LetterStyle::SansSerif, has_serifs);
  }
}

void write_pitch(LETTER& letter, const FONT_GROUP& font) {
  // -1 stands for a proportional font. A font that is neither that nor fixed leaves both bits
  // clear.
  letter.style.set(LetterStyle::Proportional, font.letter_pitch == -1);
  letter.style.set(LetterStyle::FixedPitch, font.has_fixed_pitch());
}

/// Drops what the font contradicts, and fills in what isn't known.
void correct_pitch(LETTER& letter, const FONT_GROUP& font) {
  const bool is_fixed = letter.style.has(LetterStyle::FixedPitch);
  const bool is_proportional = letter.style.has(LetterStyle::Proportional);
  if (!is_fixed && !is_proportional) {
    // Letters with both bits set fall through both branches and stay as they are.
    write_pitch(letter, font);
  } else if (is_fixed != is_proportional) {
    // Only takes the wrong bit away: a fixed letter in a proportional font ends up with neither. A
    // pitch of 0 contradicts nothing.
    if (font.letter_pitch == -1) letter.style.clear(LetterStyle::FixedPitch);
    if (font.letter_pitch > 0) letter.style.clear(LetterStyle::Proportional);
  }
}

void write_slant(LETTER& letter, const FCON_LETTER& found, const FONT_GROUP& font) {
  constexpr int kUprightSlant = 1;
  // One sign of slant is enough, from the font, the letter or its line.
  const bool is_italic =
      font.slant > kUprightSlant || found.style.has(LetterStyle::Italic) || found.line_style.has(LetterStyle::Italic);
  letter.style.set(LetterStyle::Italic, is_italic);
  // A font slant below 1 leaves both bits clear, as nothing is known.
  letter.style.set(LetterStyle::Upright, !is_italic && font.slant == kUprightSlant);
}

/// Letters of small capitals are as large as their full ones. Low figures may share their font. Sizes that hardly
/// differ from the letter's before become the same.
void write_small_capitals(LETTER& letter, const FCON_LETTER& found, const FONT_GROUP& font, const LETTER* before) {
  constexpr int kSameSize = 2;  // pixels
  if (font.case_mode != CaseMode::small_capitals || is_digit(found)) return;
  // The first capital gets the font's size like the others, but not the style.
  if (!found.status.has(LetterStatus::first_capital)) letter.style.set(LetterStyle::SmallCapital);
  // After a letter of 40, a cap height of 42 becomes 40 as well. The letter before has been
  // written already, so its size can carry on through the word.
  const bool is_as_before = before && std::abs(before->font_size - font.cap_height) <= kSameSize;
  letter.font_size = is_as_before ? before->font_size : static_cast<uint16_t>(font.cap_height);
}

void write_letter(LETTER& letter, const FCON_LETTER& found, const FONT_GROUP& font, const LETTER* before,
                  Flags<FontAttribute> attributes) {
  constexpr Style kFaces = Style(LetterStyle::Serif) | LetterStyle::SansSerif;
  if (attributes.has(FontAttribute::small_capitals)) write_small_capitals(letter, found, font, before);
  // Clearing first makes the letter lack a face, so `face` writes it anew in any case, while
  // `missing_face` alone leaves a known one.
  if (attributes.has(FontAttribute::face)) letter.style.clear(kFaces);
  const bool lacks_face = !letter.style.has_any(kFaces);
  if (lacks_face && attributes.has_any(Flags(FontAttribute::face) | FontAttribute::missing_face)) {
    write_face(letter, found, font);
  }
  if (attributes.has(FontAttribute::pitch)) write_pitch(letter, font);
  if (attributes.has(FontAttribute::corrected_pitch)) correct_pitch(letter, font);
  if (attributes.has(FontAttribute::weight)) {
    set_one_of(letter.style, LetterStyle::Bold, LetterStyle::Regular, found.status.has(LetterStatus::bold));
  }
  if (attributes.has(FontAttribute::slant)) write_slant(letter, found, font);
  // Comes after the small capitals and replaces their size with the exact cap height when both are
  // asked for.
  if (attributes.has(FontAttribute::size) && font.cap_height > 0)
    letter.font_size = static_cast<uint16_t>(font.cap_height);
}

/// A space looks as the letter before it does, but for its lines and its height on the line.
void write_space(LETTER& space, const LETTER& before) {
  constexpr Style kOwn = Style(LetterStyle::Underlined) | LetterStyle::StruckThrough | LetterStyle::Subscript |
                         LetterStyle::Superscript | LetterStyle::DropCapital | LetterStyle::StartsAttribute;
  // Saved before the whole style is overwritten, and put back after the copied bits of the same
  // kind are cleared.
  const Style own = space.style & kOwn;
  space.style = before.style;
  space.style.clear(kOwn);
  space.style.set(own);
  space.font_size = before.font_size;
  space.word_tag = before.word_tag;
  space.reserved_50 = before.reserved_50;
}

}  // namespace

void write_back_batch(const FCON_STATE& state, std::span<LETTER> letters, Flags<FontAttribute> attributes) {
  std::vector<FONT_GROUP> fonts = state.fonts;
  // Brings the heights back to the page's scale, in a copy because the state is const.
  for (FONT_GROUP& font : fonts) font.cap_height *= state.reduction;
  const LETTER* before = nullptr;
  for (const FCON_LETTER& found : state.galley.batch()) {
    if (found.is_line_end()) continue;
    LETTER& letter = letters[found.index];
    // Group 0 means no font. The test also keeps the index below within the list.
    const bool has_font = found.group > 0 && found.group < std::ssize(fonts);
    if (has_font && letter.style_lock == 0) {
      write_letter(letter, found, fonts[found.group], before, attributes);
    }
    // Moves on past locked letters and those without a font too, so sizes are compared with the
    // true neighbour.
    before = &letter;
  }
}

void write_spaces_and_zones(CPage& page) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  for (std::size_t i = 0; i < letters.size(); ++i) {
    LETTER& letter = letters[i];
    // Goes from left to right, so several spaces in a row all take the look of the letter ahead of
    // them.
    if (i > 0 && letter.is_space() && letter.style_lock == 0) write_space(letter, letters[i - 1]);
    const bool has_zone = letter.zone < page.OCRZoneCount();
    // Set for every letter, locked or not; a zone number beyond the page's zones clears the bit.
    letter.style.set(LetterStyle::Inverse, has_zone && page.OCRZone(letter.zone).Zflags.has(ZoneFlag::Inverse));
  }
}

void write_leading_spaces(std::span<LETTER> letters) {
  const auto ends_spaces = [](const LETTER& letter) { return !letter.is_space() || letter.is_line_end(); };
  for (auto line = letters.begin(); line != letters.end();) {
    const auto first = std::find_if(line, letters.end(), ends_spaces);
    // A line of nothing but spaces has no letter to copy from and stays as it is.
    if (first != letters.end() && !first->is_space()) {
      for (; line != first; ++line) write_space(*line, *first);
    }
    // Starts at `first` itself, which may already be the line's end.
    line = std::ranges::find(first, letters.end(), true, &LETTER::is_line_end);
    if (line != letters.end()) ++line;
  }
}

}  // namespace tevk
