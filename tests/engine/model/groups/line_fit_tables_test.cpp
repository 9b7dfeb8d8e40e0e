/*
 * Holds the tables of line fits and look-alikes against real fonts and against each other.
 * misfits() measures a font's own rows with rows_of(), sets every usable engine code on them and
 * collects the characters that the line check turns down. The other tests ask the tables directly.
 */
#include "engine/model/groups/line_fit_tables.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit.h"
#include "host/text/utf8.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

// Ink boxes are measured from the base line, with negative rows above it. Adding this offset moves
// the letters to positive rows, as on a page.
constexpr int kBaseRow = 1000;
constexpr int kPixels = 400;

LineRows rows_of(const Face& face) {
  // The member pointer picks which edge of the letter's ink box marks the row. The face must have
  // ink for p, x and h, since the box is used without a check.
  const auto row = [&](int16_t I2BOX::*edge, char32_t letter) {
    return static_cast<int16_t>(kBaseRow + (*face.ink_box(letter)).*edge);
  };
  return {.base = kBaseRow,
          .second = row(&I2BOX::bottom, U'p'),
          .mean = row(&I2BOX::top, U'x'),
          .top = row(&I2BOX::top, U'h')};
}

/// The ear of a serif g rises above x, and accents that stand alone keep to no line.
constexpr std::u16string_view kExceptions = u"g˚¯";

/// Characters that don't fit the lines which the tables name for them when a font sets them.
std::u16string misfits(const std::string& font) {
  const Face face(kFontFolder + font, kPixels);
  const LineRows rows = rows_of(face);
  std::u16string misfits;
  // Starting at '!' passes over the control codes and the space.
  for (uint16_t code = u'!'; code < kEngineCodeCount; ++code) {
    const std::u16string_view text = engine_code_text(code);
    const auto ink = face.ink_box(text[0]);
    // Codes that stand for several characters are skipped, as are characters for which the font
    // has no ink.
    if (text.size() != 1 || !ink || kExceptions.find(text[0]) != kExceptions.npos) continue;
    CHAR_RESULT result;
    result.box = *ink;
    result.box.translate({0, kBaseRow});
    // The false turns off the allowance for look-alikes, so a character has to fit by its own
    // entry in the table.
    if (choice_misfits_line(choice_init_single(CHOICE_SOURCE::FWX, 0, text[0]), result, false, rows)) misfits += text;
  }
  return misfits;
}

TEST(LineFitTables, AgreeWithFonts) {
  // A failure prints the offending characters themselves, as an empty string is expected for each
  // font.
  for (const char* font : {"dejavu/DejaVuSerif.ttf", "dejavu/DejaVuSans.ttf", "dejavu/DejaVuSerif-Bold.ttf",
                           "liberation/LiberationSerif-Regular.ttf", "liberation/LiberationSans-Regular.ttf",
                           "liberation/LiberationSerif-Bold.ttf"})
    EXPECT_EQ(utf8_from_utf16(misfits(font)), "") << font;
}

TEST(LineFitTables, KnowCharactersWithoutACode) {
  // Units of other alphabets share the fit of a character with the same build, such as a Greek
  // capital and its Latin twin. Where there is no fit to give, the answer is 0.
  EXPECT_EQ(line_fit_of_unit(u'Α'), line_fit_of_unit(u'A'));
  EXPECT_EQ(line_fit_of_unit(u'Ў'), line_fit_of_unit(u'Й'));
  EXPECT_EQ(line_fit_of_unit(u'ẅ'), line_fit_of_unit(u'ü'));
  EXPECT_EQ(line_fit_of_unit(u' '), 0);
  EXPECT_EQ(line_fit_of_unit(15), 0);
}

TEST(LineFitTables, LookAlikesFormRings) {
  EXPECT_EQ(next_look_alike(u'l'), u'1');
  EXPECT_EQ(next_look_alike(u'1'), u'I');
  EXPECT_EQ(next_look_alike(u'I'), u'l');
  EXPECT_EQ(next_look_alike(u'O'), u'o');
  EXPECT_EQ(next_look_alike(u'\''), u',');
  EXPECT_EQ(next_look_alike(u'c'), u'C');
  EXPECT_EQ(next_look_alike(u'k'), u'k');
  for (uint16_t start = 0; start < kEngineCodeCount; ++start) {
    if (line_fit_of_code(start) == 0) continue;
    uint16_t code = next_look_alike(start);
    // The limit on steps makes a chain that loops without meeting its start fail the check below
    // instead of running forever. From l the walk is 1, I, l, and a character without look-alikes
    // such as k is back at once.
    for (int steps = 0; code != start && steps < 30; ++steps) code = next_look_alike(code);
    EXPECT_EQ(code, start) << "a ring must come back to where it starts";
  }
}

}  // namespace
}  // namespace tevk
