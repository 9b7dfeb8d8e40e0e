/*
 * Draws letters under accents as bitmaps and checks which accent is recognised and what that does
 * to a list of character codes. The first tests ask for the accent alone, out of a set of possible
 * ones. The next pass the same drawings with a list and a language, which decides whether an
 * accented letter may appear. The last adds marks to lists directly, without a drawing.
 */
#include "engine/csel/accents/accent_analysis.h"

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "engine/csel/accents/accent_alternatives.h"
#include "engine/csel/character_codes.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0;
constexpr int kFrench = 1;
constexpr int kGerman = 2;

/// A letter of 20 columns, 20 rows high, under an accent that is drawn row by row.
class AccentedGlyph {
 public:
  explicit AccentedGlyph(const std::vector<std::string_view>& accent) {
    for (const std::string_view row : accent) add_row(row);
    // Two blank rows part the accent from the letter.
    add_row("");
    add_row("");
    for (int y = 0; y < 20; ++y) add_row(y < 3 || y > 16 ? "####################" : "####            ####");
    glyph_.width = 20;
    // A row takes 4 bytes, so the number of bytes over 4 is the height: 8 + 2 + 20 = 30 for the
    // falling accent.
    glyph_.height = static_cast<int>(bytes_.size()) / 4;
    glyph_.words_per_row = 1;
    // Taken only after the last row was added, since a growing vector moves its bytes.
    glyph_.data = bytes_.data();
  }
  // A copy's glyph would still point at the bytes of the first object.
  AccentedGlyph(const AccentedGlyph&) = delete;

  const CSEL_GLYPH& glyph() const { return glyph_; }

 private:
  // Packs a row into 32 bits, leftmost pixel in the highest bit: column 10 is bit 32 of byte 1.
  // Rows can't be longer than 32 columns.
  void add_row(std::string_view row) {
    uint8_t bytes[4] = {};
    for (std::size_t x = 0; x < row.size(); ++x)
      if (row[x] == '#') bytes[x / 8] |= 128 >> x % 8;
    bytes_.insert(bytes_.end(), bytes, bytes + 4);
  }

  std::vector<uint8_t> bytes_;
  CSEL_GLYPH glyph_;
};

const std::vector<std::string_view> falling{"    ###",     "     ###",     "      ###",     "       ###",
                                            "        ###", "         ###", "          ###", "           ###"};
const std::vector<std::string_view> rising{"           ###", "          ###", "         ###", "        ###",
                                           "       ###",     "      ###",     "     ###",     "    ###"};
const std::vector<std::string_view> roof{"         ##",    "        ####",    "       ######",
                                         "      ###  ###", "     ###    ###", "    ###      ###"};
const std::vector<std::string_view> two_dots{"   ####      ####", "   ####      ####", "   ####      ####",
                                             "   ####      ####"};
const std::vector<std::string_view> dot{"        ####", "        ####", "        ####", "        ####"};

CSEL_LIST list_of(std::initializer_list<uint16_t> codes) {
  CSEL_LIST list;
  for (const uint16_t code : codes) list.entries[list.count++].code = code;
  return list;
}

TEST(AccentAnalysisTest, TellsAccentsApart) {
  // The choice is made among these bits, so the same two dots are tried with the set for an e and
  // with that for an i.
  constexpr uint8_t of_e = kAcute | kGrave | kCircumflex | kDiaeresis;
  const struct {
    const char* name;
    const std::vector<std::string_view>& accent;
    uint8_t possible, chosen;
  } cases[] = {{"grave", falling, of_e, kGrave},
               {"acute", rising, of_e, kAcute},
               {"circumflex", roof, of_e, kCircumflex},
               {"diaeresis", two_dots, of_e, kDiaeresis},
               {"dot of an i", dot, kDot | kCircumflex | kDiaeresis, kDot},
               {"dots of an i", two_dots, kDot | kCircumflex | kDiaeresis, kDiaeresis},
               {"the only one possible", dot, kAcute, kAcute}};
  for (const auto& c : cases)
    EXPECT_EQ(csel_choose_accent(AccentedGlyph(c.accent).glyph(), c.possible, false), c.chosen) << c.name;
}

TEST(AccentAnalysisTest, LeavesOutGlyphsThatAreTooLargeOrEmpty) {
  // Thirty rows of 4 zero bytes, a glyph without ink.
  const std::vector<uint8_t> nothing(4 * 30);
  CSEL_GLYPH glyph;
  glyph.width = 20;
  glyph.height = 30;
  glyph.words_per_row = 1;
  glyph.data = nothing.data();
  EXPECT_EQ(csel_choose_accent(glyph, kAcute | kGrave, false), 0);
  EXPECT_EQ(csel_choose_accent(glyph, kAcute | kGrave, true), 0);
  // The buffer has 120 bytes and 724 rows would need 2896, so the height must be turned down
  // before a row is touched.
  glyph.height = 724;  // its rows aren't read
  EXPECT_EQ(csel_choose_accent(glyph, kAcute | kGrave, false), 0);
}

TEST(AccentAnalysisTest, GivesLettersTheirAccentOnce) {
  const uint16_t e_acute = engine_code_of(u'é');
  const uint16_t e_grave = engine_code_of(u'è');
  CSEL_LIST list = list_of({e_acute, 'c', e_grave});
  csel_accent_alternatives(AccentedGlyph(falling).glyph(), list, kFrench);
  // Only è fits the falling accent. It stands in the list once, and 'c' has moved up to the front.
  ASSERT_EQ(list.count, 2);
  EXPECT_EQ(list.entries[0].code, 'c');
  EXPECT_EQ(list.entries[1].code, e_grave);

  list = list_of({'i'});
  csel_accent_alternatives(AccentedGlyph(two_dots).glyph(), list, kFrench);
  EXPECT_EQ(list.entries[0].code, engine_code_of(u'ï'));
  list = list_of({'i'});
  csel_accent_alternatives(AccentedGlyph(two_dots).glyph(), list, kGerman);
  // The same two dots leave a German i as it is, where French makes it ï.
  EXPECT_EQ(list.entries[0].code, 'i');
}

TEST(AccentAnalysisTest, AddsNoMarksInEnglish) {
  CSEL_LIST list = list_of({'-', 'i'});
  csel_accent_alternatives(AccentedGlyph(dot).glyph(), list, kEnglish);
  EXPECT_EQ(list.count, 2);
}

TEST(AccentAnalysisTest, MarksStandLastAndNoNearerThanWhatWasFound) {
  CSEL_LIST list = list_of({'-'});
  list.entries[0].distance = 7;
  csel_add_mark(list, kAcute);
  ASSERT_EQ(list.count, 2);
  EXPECT_EQ(list.entries[1].code, kAcuteCode);
  // The mark takes over the distance of the entry before it, so the list stays in order.
  EXPECT_EQ(list.entries[1].distance, 7);

  list = list_of({'-', kJoinCode});
  csel_add_mark(list, kAcute);
  EXPECT_EQ(list.entries[1].code, kAcuteCode);
  // The join code keeps the last place and the mark goes in before it.
  EXPECT_EQ(list.entries[2].code, kJoinCode);

  list = list_of({'.'});
  csel_add_mark(list, kDot);
  // A list that holds '.' gets no further entry for a dot.
  EXPECT_EQ(list.count, 1);
}

}  // namespace
}  // namespace tevk
