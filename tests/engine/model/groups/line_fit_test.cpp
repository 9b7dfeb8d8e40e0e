/*
 * Checks how a reading is compared with the height of its box on the line. result_at() makes a
 * group with fixed rows and a result of the wanted height, and read_as() makes the choice to be
 * judged. The tests then ask whether it fits, in which way it misfits, whether a change of case
 * repairs it, and what rows a character would imply by itself.
 */
#include "engine/model/groups/line_fit.h"

#include <gtest/gtest.h>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"

namespace tevk {
namespace {

// Capitals are 30 rows high, x is 20, descenders reach 10 below the base row.
constexpr LineRows kRows{.base = 140, .second = 150, .mean = 120, .top = 110};

/// A result over one group of the line, as high as told.
CHAR_RESULT& result_at(int top, int bottom) {
  // Each call makes a new group and result, so a test can hold several of them at once.
  CHAR_GROUP* group = group_init();
  group->rows = kRows;
  group->box = {0, top, 15, bottom};
  return *result_init_span(group, nullptr, group->box, 1, 0);
}
// All the codes go into one choice, so "rn" is judged as a whole and not letter by letter.
CHOICE read_as(std::u16string_view codes) { return choice_init_codes(CHOICE_SOURCE::CSEL, 0, codes); }

TEST(LineFit, AsksEveryCharacterForItsPlaceOnTheLine) {
  // One row of deviation is tolerated, as X from 111 to 141 shows against rows 110 and 140. An
  // accent raises the permitted top: from 101 É fits and E doesn't.
  struct {
    std::u16string_view codes;
    int top, bottom;
    bool fits;
  } cases[] = {
      {u"x", 120, 140, true},  {u"x", 110, 140, false}, {u"x", 120, 150, false}, {u"X", 111, 141, true},
      {u"X", 120, 140, false}, {u"p", 120, 150, true},  {u"p", 110, 140, false}, {u"d", 110, 140, true},
      {u"'", 110, 119, true},  {u"'", 135, 145, false}, {u",", 136, 145, true},  {u",", 110, 119, false},
      {u".", 137, 140, true},  {u"-", 129, 132, true},  {u"rn", 120, 140, true}, {u"fi", 110, 140, true},
      {u"ж", 120, 140, true},  {u"ж", 110, 140, false}, {u"Ж", 110, 140, true},  {u"é", 110, 140, true},
      {u"É", 101, 140, true},  {u"E", 101, 140, false},
  };
  for (const auto& c : cases) {
    CHAR_RESULT& result = result_at(c.top, c.bottom);
    CHOICE choice = read_as(c.codes);
    // This call is given no rows, unlike choice_misfits_line below; result_at() has stored kRows
    // in the group.
    choice_mark_misfit(choice, result);
    EXPECT_EQ(!choice.flags.has(ChoiceFlag::misfit), c.fits)
        << static_cast<int>(c.codes[0]) << " from " << c.top << " to " << c.bottom;
    // The check by group takes a single engine code, so it can only be compared for choices of one
    // character.
    if (c.codes.size() == 1) {
      EXPECT_EQ(choice_code_misfits_group(engine_code_of(c.codes[0]), result), !c.fits);
    }
  }
  // kRejectCode is a single unit without a terminator, hence the explicit length of 1. It misfits
  // even with look-alikes allowed.
  EXPECT_TRUE(choice_misfits_line(read_as({&kRejectCode, 1}), result_at(110, 140), true, kRows));
  for (const char16_t j : {u'j', u'ј'}) {
    EXPECT_FALSE(choice_misfits_line(read_as({&j, 1}), result_at(112, 150), false, kRows)) << "also the Serbian one";
  }
}

TEST(LineFit, LetsLookAlikesFitAndRepairsTheCase) {
  CHAR_RESULT& tall = result_at(110, 140);
  CHAR_RESULT& small = result_at(120, 140);
  CHAR_RESULT& low_stroke = result_at(113, 140);
  // Only letters whose two cases share a shape are switched: c at capital height becomes C, while
  // a stays, since A looks different. The stroke of l starts 3 rows below the top row and is still
  // left alone.
  struct {
    char16_t code;
    const CHAR_RESULT& result;
    char16_t repaired;
  } cases[] = {{u'c', tall, u'C'}, {u'S', small, u's'}, {u'c', small, u'c'},
               {u'a', tall, u'a'}, {u'1', small, u'1'}, {u'l', low_stroke, u'l'}};
  for (const auto& c : cases) {
    CHOICE choice = read_as({&c.code, 1});
    // The return value tells whether the choice was changed, so it must be false where the code
    // stays the same.
    EXPECT_EQ(choice_fix_case(choice, c.result, kRows), c.code != c.repaired);
    EXPECT_EQ(choice.codes[0], c.repaired);
  }
  // c from 110 to 140 is too tall for itself but right for C, so the answer hangs on whether
  // look-alikes are allowed.
  EXPECT_FALSE(choice_misfits_line(read_as(u"c"), tall, true, kRows));
  EXPECT_TRUE(choice_misfits_line(read_as(u"c"), tall, false, kRows));
}

TEST(LineFit, TellsInWhichWayACharacterMisfits) {
  // The starts_at and ends_at flags name the rows where the character belongs, and the others tell
  // how the box departs from them. The bottom of x is right at 140, so nothing is reported about
  // it.
  EXPECT_EQ(choice_line_fit(read_as(u"x"), result_at(110, 140), false, kRows),
            Flags(FitFlag::starts_at_mean) | FitFlag::top_too_high);
  EXPECT_EQ(choice_line_fit(read_as(u"p"), result_at(120, 140), false, kRows),
            Flags(FitFlag::starts_at_mean) | FitFlag::ends_at_second | FitFlag::bottom_too_high);
  EXPECT_EQ(choice_line_fit(read_as(u"X"), result_at(120, 150), false, kRows),
            Flags(FitFlag::starts_at_top) | FitFlag::top_too_low | FitFlag::bottom_too_low);
  // A reject raises no flag here, although choice_misfits_line counts it as a misfit.
  EXPECT_FALSE(choice_line_fit(read_as({&kRejectCode, 1}), result_at(0, 9), false, kRows).any());
}

TEST(LineFit, InfersRowsFromACharacter) {
  // Rows are listed as base, second, mean, top, and a row about which the character says nothing
  // equals the base. So n from 121 to 140 sets only mean = 121. H ending at 139 keeps the given
  // base of 140, but one ending at 128 moves the base there.
  struct {
    std::u16string_view codes;
    int top, bottom;
    bool known;
    LineRows rows;
  } cases[] = {
      {u"n", 121, 140, true, {140, 140, 121, 140}},
      {u"H", 112, 139, true, {140, 140, 140, 112}},
      {u"o", 121, 140, true, {140, 140, 121, 121}},  // 'O' and 'o' look alike: the caller decides
      {u"p", 121, 152, true, {140, 152, 121, 140}},
      {u"H", 100, 128, true, {128, 128, 128, 100}},  // a raised capital stands on a line of its own
      {u"n", 100, 118, true, {118, 118, 100, 118}},
      {u"-", 129, 132, false, {140, 140, 140, 140}},
      {{&kRejectCode, 1}, 110, 140, false, {140, 140, 140, 140}},
  };
  for (const auto& c : cases) {
    const InferredRows inferred = choice_infer_rows(read_as(c.codes), result_at(c.top, c.bottom), 140);
    EXPECT_EQ(inferred.known, c.known) << static_cast<char>(c.codes[0]);
    EXPECT_EQ(inferred.rows, c.rows) << static_cast<char>(c.codes[0]) << " " << c.top;
  }
}

}  // namespace
}  // namespace tevk
