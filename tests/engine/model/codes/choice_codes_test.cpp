/*
 * Checks the ways from the text of a choice to the engine's codes and internal codes and back, and
 * how a glyph sample packs its pixels. The codes do not map one to one: a ligature is one code for
 * several letters, an internal code may stand for several look-alikes, and some texts have none.
 */
#include "engine/model/codes/choice_codes.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/codes/internal_codes.h"
#include "engine/model/groups/glyph_sample.h"

namespace tevk {
namespace {

CHOICE choice_of(std::u16string_view text) { return choice_init_codes(CHOICE_SOURCE::FWX, 0, text); }

TEST(ChoiceCodes, LigaturesStandForTheWholeRestOfAText) {
  // units_left counts what follows the code in the text. "ffi" is used up by one ligature and
  // leaves 0; "ffx" begins with two f as well, but no ligature reaches its end, so a plain f
  // leaves 2. A position at the end of the text gives code 0 and -1.
  const struct {
    std::u16string_view text;
    int position;
    bool ligatures;
    uint16_t code;
    int units_left;
  } cases[] = {
      {u"ffi", 0, true, 230, 0},  {u"ffi", 0, false, u'f', 2}, {u"ffx", 0, true, u'f', 2},
      {u"xff", 0, true, u'x', 2}, {u"xff", 1, true, 226, 0},   {u"ij", 0, true, u'i', 1},
      {u"é", 0, true, 248, 0},    {u"中", 0, true, 15, 0},     {u"a", 1, true, 0, -1},
  };
  for (const auto& [text, position, ligatures, code, units_left] : cases) {
    const EngineCodeInText found = choice_text_to_code(choice_of(text), position, ligatures);
    EXPECT_EQ(found.code, code) << testing::PrintToString(std::u16string(text)) << position;
    EXPECT_EQ(found.units_left, units_left) << testing::PrintToString(std::u16string(text)) << position;
  }
}

TEST(ChoiceCodes, CodesBecomeChoicesOfAList) {
  SLIST<CHOICE> list;
  add_choice_for_code(list, 457, 200, CHOICE_SOURCE::GTRUTH);
  const CHOICE* choice = list.front();
  EXPECT_EQ(choice_codes(*choice), u"ij");
  // D must be 127 although 200 was handed in.
  EXPECT_EQ(choice->D, 127);
  EXPECT_EQ(choice->source, CHOICE_SOURCE::GTRUTH);
  choice_list_clear(list);
}

TEST(InternalCodes, BecomeOneChoiceForEachLookAlike) {
  // Puts a space after the text of each choice, so that an empty result means no choice at all.
  // Each choice must also keep the internal code it came from in t.
  const auto choices_of = [](int internal_code) {
    SLIST<CHOICE> list;
    internal_code_to_choices(list, internal_code, 16, CHOICE_SOURCE::SISITS);
    std::u16string texts;
    for (const CHOICE* choice : list) {
      EXPECT_EQ(choice->t, internal_code);
      texts.append(choice_codes(*choice)) += u' ';
    }
    choice_list_clear(list);
    return texts;
  };
  EXPECT_EQ(choices_of(0), u"\x0F ");
  EXPECT_EQ(choices_of(u'x'), u"x ");
  EXPECT_EQ(choices_of(136), u"ffl ");
  EXPECT_EQ(choices_of(179), u"é ");
  EXPECT_EQ(choices_of(267), u"o O 0 ");
  EXPECT_EQ(choices_of(299), u"B ß ");
  EXPECT_EQ(choices_of(312), u"");
}

TEST(GlyphSample, WordsHoldTheLeftmostPixelOnTop) {
  CImage image(40, 2, 1);
  // The first pixel of the row becomes the top bit of word 0. Byte 4 holds pixels 32 to 39, so its
  // lowest bit, pixel 39, is the eighth from the top of word 1: 0x01000000. The 40 columns need
  // two words of 32 bits.
  image.row(1)[0] = 0x80;
  image.row(1)[4] = 0x01;
  const GlyphSample sample = glyph_sample_mask(PIXELS(&image), {.baseline = 2, .mean = 0});
  EXPECT_TRUE(sample.lines_known);
  EXPECT_EQ(sample.words_per_row, 2);
  EXPECT_EQ(sample.word(0, 0), 0u);
  EXPECT_EQ(sample.word(1, 0), 0x80000000u);
  EXPECT_EQ(sample.word(1, 1), 0x01000000u);
}

TEST(InternalCodes, AreFoundForCharacters) {
  // A result of 0 means that there is no internal code. Both dots share 139, so the way back
  // cannot tell them apart.
  const std::pair<std::u16string_view, int> cases[] = {
      {u"a", 'a'},  {u"é", 179}, {u"•", 139}, {u"·", 139}, {u"Ÿ", 249}, {u"ff", 137},
      {u"fi", 134}, {u"fb", 0},  {u"ffi", 0}, {u"", 0},    {u"ж", 0},
  };
  for (const auto& [text, code] : cases) EXPECT_EQ(unicode_to_internal_code(choice_of(text)), code) << code;
  EXPECT_EQ(engine_code_to_internal_code(engine_code_of(u'é')), 179);
  // A letter can belong to several classes, and all are returned.
  EXPECT_EQ(shape_class_lookup(u'Z'), (std::vector{265, 278, 287}));
  EXPECT_TRUE(shape_class_lookup(u'ж').empty());
}

}  // namespace
}  // namespace tevk
