/*
 * Checks how the looks found for fonts and letters are written into the page's letters. written()
 * runs a single letter through write_back_batch with a font, a found letter and the wanted
 * attributes, and a table lists the style before and after. Two more tests follow the spaces,
 * which take their looks from letters next to them.
 */
#include "engine/fcon/write_back.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

using Style = Flags<LetterStyle>;
using enum LetterStyle;

// With these, a missing face or fixed pitch is filled in, while a known face is kept.
constexpr Flags<FontAttribute> kDefault{uint8_t{21}};
// With these, known looks are replaced too, and a letter that isn't bold gets Regular.
constexpr Flags<FontAttribute> kAll{uint8_t{235}};

struct Case {
  const char* what;
  Flags<FontAttribute> attributes;
  Style before;
  FONT_GROUP font;
  FCON_LETTER found;
  Style after;
};

Style written(const Case& what) {
  CPage page;
  page.Attach(kOcrImage, std::make_unique<CImage>(10, 10, 1));
  FCON_STATE state(page, *page.GetImage(kOcrImage));
  // Font 0 stays empty; the letter's group 1 picks the font of the case, and index 0 its place in
  // the span of one letter.
  state.fonts = {{}, what.font};
  state.galley.letters = {what.found};
  state.galley.letters[0].index = 0;
  state.galley.letters[0].group = 1;
  state.galley.batch_size = 1;
  LETTER letter;
  letter.style = what.before;
  write_back_batch(state, {&letter, 1}, what.attributes);
  return letter.style;
}

// Value is deduced from both arguments, so the value must have exactly the type of the field.
template <class Value>
FONT_GROUP font_with(Value FONT_GROUP::*field, Value value) {
  FONT_GROUP font;
  font.*field = value;
  return font;
}
FCON_LETTER letter_with(LetterStatus status) {
  FCON_LETTER letter;
  letter.status = status;
  return letter;
}

TEST(WriteBack, SetsWhatIsWanted) {
  const FONT_GROUP serif = font_with(&FONT_GROUP::face, FaceForm::serif);
  const FONT_GROUP small_capitals = font_with(&FONT_GROUP::case_mode, CaseMode::small_capitals);
  const FONT_GROUP proportional = font_with(&FONT_GROUP::letter_pitch, -1);
  const FONT_GROUP fixed = font_with(&FONT_GROUP::letter_pitch, 12);
  FCON_LETTER in_sans_line;
  // Goes before the face of the font, which is serif in that case.
  in_sans_line.line_style = SansSerif;
  FCON_LETTER figure;
  figure.code = '3';
  const Case cases[] = {
      {"a missing face", kDefault, {}, serif, {}, Serif},
      {"a face that is known", kDefault, SansSerif, serif, {}, SansSerif},
      {"another face", kAll, SansSerif, serif, {}, Style(Serif) | Regular},
      {"the face of the line", kDefault, {}, serif, in_sans_line, SansSerif},
      {"small capitals", kDefault, {}, small_capitals, {}, SmallCapital},
      {"their first one", kDefault, {}, small_capitals, letter_with(LetterStatus::first_capital), {}},
      {"figures as high as they are", kDefault, {}, small_capitals, figure, {}},
      {"small capitals that were known", kDefault, SmallCapital, {}, {}, SmallCapital},
      {"a pitch that the font contradicts", kDefault, FixedPitch, proportional, {}, {}},
      {"a missing pitch", kDefault, {}, fixed, {}, FixedPitch},
      {"another pitch", kAll, Proportional, fixed, {}, Style(FixedPitch) | Regular},
      {"an undecided pitch", kAll, Proportional, {}, {}, Regular},
      {"weight", kAll, Regular, {}, letter_with(LetterStatus::bold), Bold},
      {"slant", kAll, Upright, font_with(&FONT_GROUP::slant, 5), {}, Style(Italic) | Regular},
  };
  for (const Case& what : cases) EXPECT_EQ(written(what), what.after) << what.what;
}

TEST(WriteBack, LetsSpacesLookAsTheirWords) {
  CPage page;
  CLetterCont& letters = page.GetLetters();
  LETTER letter;
  letter.code = u'a';
  letter.style = Style(Bold) | Underlined;
  letter.font_size = 30;
  letters.AddLetter(letter);
  letters.AddSpace(40, 1, false);
  letters.AddSpace(80, 1, true);
  // Keeps this space from taking the word's Bold.
  letters.GetText()[2].style_lock = 1;
  // Changed after the spaces were added, so a space can have 31 only from the call below.
  letters.GetText()[0].font_size = 31;
  write_spaces_and_zones(page);
  // The word's underline isn't passed on to the space.
  EXPECT_EQ(letters.GetText()[1].style, Bold);
  EXPECT_EQ(letters.GetText()[1].font_size, 31);
  EXPECT_EQ(letters.GetText()[2].style, Underlined);
}

TEST(WriteBack, LetsLeadingSpacesLookAsTheirLine) {
  LETTER space;
  space.code = u' ';
  LETTER letter;
  letter.code = u'a';
  letter.style = Bold;
  LETTER last = letter;
  last.style = Italic;
  // The line ends with this letter, so a space behind it leads the next line.
  last.ends = LetterEnd::Line;
  std::vector<LETTER> letters = {space, space, letter, space, last, space, last, space};
  write_leading_spaces(letters);
  // A space between two letters of a line, or with no letter behind it, keeps its empty style.
  const Style expected[] = {Bold, Bold, Bold, {}, Italic, Italic, Italic, {}};
  for (std::size_t i = 0; i < letters.size(); ++i) EXPECT_EQ(letters[i].style, expected[i]) << i;
}

}  // namespace
}  // namespace tevk
