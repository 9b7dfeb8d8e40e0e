/*
 * Checks how words are gathered into font groups and groups into the fonts of a page. The fixture
 * prints text into an image and records each letter in a galley at the same time; find_groups then
 * hands both over to the engine's state, so a test prints first and calls find_groups or
 * find_fonts once. group_of looks up the result by character. The last test leaves the image blank
 * and builds its groups by hand from typed letters.
 */
#include "engine/fcon/groups/font_groups.h"

#include <gtest/gtest.h>

#include "engine/fcon/groups/font_matching.h"
#include "engine/fcon/groups/group_statistics.h"
#include "engine/model/codes/engine_codes.h"
#include "tests/engine/fcon/typed_letters.h"
#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

constexpr const char* kLeaningSerif = "/usr/share/fonts/truetype/liberation/LiberationSerif-Italic.ttf";

/// A page with printed lines. The same characters look the same unless `look` sets them apart; an e always does.
class FontsOfPage : public testing::Test {
 protected:
  struct Print {
    const char* font = kSerif;
    int em = 42;
    int look = 0;
  };

  /// Only characters that stand on the baseline; spaces part words.
  void print(std::string_view text, const Print& how) {
    PrintFont font(how.font);
    Random random(1);
    for (const char character : text) {
      if (character == ' ') {
        end_word();
        left_ += how.em / 3;
        continue;
      }
      auto printed = font.print(character, {.em = 64 * how.em}, random);
      const PIXELS pixels(&printed->image);
      FCON_LETTER letter;
      letter.code = static_cast<uint8_t>(character);
      letter.punctuation = engine_code_kind(letter.code) & kSignCode;
      letter.left = left_;
      // The bottom of the ink is put on the baseline, so a p or a y would stand too high.
      letter.top = baseline_ - pixels.y_size();
      letter.width = pixels.x_size();
      letter.height = pixels.y_size();
      // Equal ids stand for equal looks. Codes fit in a byte, so steps of 1000 keep ids apart: an
      // h is 104 and with look 1000 it is 1104, while an e stays 101 and remains a letter that
      // lines of different looks share.
      letter.template_id = letter.code + (character == 'e' ? 0 : how.look);
      letter.status.set(LetterStatus::word_start, starts_word_);
      starts_word_ = false;
      PIXELS(image_.get()).paste_in(pixels, letter.left, letter.top);
      galley_.letters.push_back(letter);
      left_ += letter.width + 3;
    }
  }
  void print_line(std::string_view text, const Print& how) {
    print(text, how);
    end_line();
  }
  void end_line() {
    end_word();
    galley_.letters.emplace_back().code = kLineEndCode;
    left_ = 20;
    baseline_ += 100;
  }

  // Moves image and galley out of the fixture, so nothing can be printed afterwards. batch_size
  // takes in the line ends.
  FCON_STATE& find_groups() {
    page_.Attach(kOcrImage, std::move(image_));
    state_.emplace(page_, *page_.GetImage(kOcrImage));
    galley_.batch_size = static_cast<int>(galley_.letters.size());
    state_->galley = std::move(galley_);
    fcon_build_font_groups(*state_);
    return *state_;
  }
  // Afterwards the group of a letter is an index into `fonts`, no longer into `groups`.
  FCON_STATE& find_fonts() {
    find_groups();
    assign_page_fonts(*state_);
    return *state_;
  }
  int group_of(char character, int occurrence = 0) const {
    for (const FCON_LETTER& letter : state_->galley.batch())
      if (letter.code == character && occurrence-- == 0) return letter.group;
    ADD_FAILURE() << character;
    return 0;
  }

 private:
  void end_word() {
    // Without a letter since the last word there is nothing to mark, and the galley may still be
    // empty.
    if (!starts_word_) galley_.letters.back().status.set(LetterStatus::word_end);
    starts_word_ = true;
  }

  CPage page_;
  std::unique_ptr<CImage> image_ = std::make_unique<CImage>(2400, 1000, 1);
  GALLEY galley_;
  std::optional<FCON_STATE> state_;
  bool starts_word_ = true;
  int left_ = 20;
  int baseline_ = 100;
};

TEST_F(FontsOfPage, WordsWithACommonLetterAreInOneGroup) {
  // ten and hen share e and n, bad and dim share d. fab would fit bad by its a and b, but look
  // 1000 gives them other ids.
  print_line("ten hen bad dim", {});
  print_line("fab", {.look = 1000});
  find_groups();
  EXPECT_EQ(group_of('t'), group_of('h'));
  EXPECT_EQ(group_of('b'), group_of('m'));
  EXPECT_NE(group_of('t'), group_of('b'));
  EXPECT_NE(group_of('b'), group_of('f'));
}

TEST_F(FontsOfPage, LeaningWordsAndOtherFacesStayOutOfAGroup) {
  // An e occurs in all three lines with the same id, so slant and face have to keep them apart.
  print_line("herdmen behind", {});
  print_line("Kindred", {.font = kLeaningSerif, .look = 1000});
  print_line("Handmade kin see", {.font = kSans, .look = 2000});
  find_groups();
  EXPECT_EQ(group_of('h'), group_of('b'));
  EXPECT_EQ(group_of('K'), -1);
  EXPECT_GT(group_of('H'), 0);
  EXPECT_NE(group_of('H'), group_of('h'));
  EXPECT_EQ(group_of('H'), group_of('s')) << "as its line";
}

TEST_F(FontsOfPage, LinesOfAnotherSizeStayOutOfAGroup) {
  print_line("some women rose as one in a room", {});
  print_line("Nine more men were near a sea", {.em = 48, .look = 1000});
  find_groups();
  EXPECT_GT(group_of('N'), 0);
  EXPECT_NE(group_of('N'), group_of('s'));
}

TEST_F(FontsOfPage, GroupsHaveTheHeightOfTheirCapitals) {
  print_line("Hundred Kinds Need blinded handbills", {});
  const FCON_STATE& state = find_groups();
  const FONT_GROUP& group = state.groups[group_of('H')];
  // Letters 0 to 3 are H, u, n and d; the d is higher than the capital and mustn't raise the
  // height.
  EXPECT_EQ(group.cap_height, state.galley.letters[0].height);
  EXPECT_LT(group.cap_height, state.galley.letters[3].height) << "of the d";
  EXPECT_NEAR(group.x_height, state.galley.letters[2].height, 1);
  EXPECT_EQ(group.face, FaceForm::serif);
  EXPECT_EQ(group.case_mode, CaseMode::mixed);
}

TEST_F(FontsOfPage, SignsAreAsHighAsMostLetters) {
  // Eight large letters stand against 32 of the body size, so the dots take the height of the
  // latter.
  print_line("Main Band", {.em = 84, .look = 1000});
  print_line("Hundred Kinds Need blinded handbills ...", {});
  const FCON_STATE& state = find_groups();
  EXPECT_NE(group_of('.'), group_of('H'));
  EXPECT_EQ(state.groups[group_of('.')].cap_height, state.groups[group_of('H')].cap_height);
}

TEST_F(FontsOfPage, SmallCapitalsAreMeasuredByTheirFirstLetter) {
  for (int i = 0; i < 6; ++i) {
    // No space comes between the two calls, so they make the one word READER, with an R of 42 and
    // the rest of 32.
    print("R", {.look = 1000});
    print_line("EADER", {.em = 32, .look = 1000});
  }
  print_line("Rad", {.look = 1000});
  const FCON_STATE& state = find_groups();
  const FONT_GROUP& group = state.groups[group_of('R')];
  EXPECT_EQ(group.case_mode, CaseMode::small_capitals);
  EXPECT_EQ(group.cap_height, state.galley.letters[0].height);
  EXPECT_EQ(group.x_height, state.galley.letters[1].height);
}

TEST_F(FontsOfPage, GroupsThatLookAlikeAreOneFont) {
  print_line("Main Band", {.em = 84});
  print_line("", {});
  print_line("Red hens need rain - and Kind men", {.look = 1000});
  print_line("Half Hard Dark Farm barn", {.look = 2000});
  print_line("Half Hard Dark Farm barn", {.font = kSans, .look = 3000});
  const FCON_STATE& state = find_fonts();
  // Headline, body in two looks and sans serif make three; entry 0 is there besides, as groups
  // count from 1.
  EXPECT_EQ(state.fonts.size(), 4);
  const int body = group_of('R');
  EXPECT_EQ(group_of('-'), body);
  EXPECT_EQ(group_of('F'), body);
  EXPECT_NE(group_of('F', 1), body);
  EXPECT_NE(group_of('M'), body);
  EXPECT_EQ(state.fonts[group_of('F', 1)].face, FaceForm::sans_serif);
}

// Letters as b and d may be higher, here by one part in twenty.
TEST_F(FontsOfPage, FontsWithoutCapitalsLearnTheirHeightFromTheOthers) {
  print_line("Hundred Kinds Need blinded handbills", {.font = kSans, .em = 84});
  end_line();
  print_line("blind hand", {.font = kSans, .em = 120, .look = 1000});
  print_line("H", {.font = kSans, .em = 120, .look = 2000});
  const FCON_STATE& state = find_fonts();
  // The H just before the last line end shows what the answer should be. The words set in 120 have
  // no capital, so the height of their font has to follow from the proportions of the one set in
  // 84.
  const int capital = state.galley.letters[state.galley.batch_size - 2].height;
  EXPECT_NEAR(state.fonts[group_of('h', 1)].cap_height, capital, 1);
}

TEST(PageFonts, LettersWithoutHeightsLeaveTheFontsAroundThemApart) {
  constexpr TypedFont kUpright{.form = FaceForm::serif, .slant = 1}, kLeaning{.form = FaceForm::serif, .slant = 8};
  CPage page;
  page.Attach(kOcrImage, std::make_unique<CImage>(2400, 1000, 1));
  FCON_STATE state(page, *page.GetImage(kOcrImage));
  TypedText text(state.galley);
  state.group_letters.resize(1);
  const auto type_group = [&](std::string_view line, const TypedFont& font) {
    const int first = state.galley.batch_size;
    text.type(line, font);
    const auto group = static_cast<int>(state.group_letters.size());
    LetterRing& ring = state.group_letters.emplace_back();
    for (int i = first; i < state.galley.batch_size; ++i) {
      if (state.galley.letters[i].is_line_end()) continue;
      state.galley.letters[i].group = group;
      ring.push_back(i);
    }
  };
  type_group("Hundred Kinds Need names\n", kLeaning);
  text.type("\n");
  type_group("Hundred Kinds Need ", kUpright);
  // These letters get no ring, yet they stand between two upright groups in one line; their slant
  // must not draw those to the leaning font of the first line.
  text.type("jilly ", kLeaning);
  type_group("more names on Main\n", kUpright);
  for (const LetterRing& ring : state.group_letters) state.groups.push_back(collect_group_statistics(state, ring));
  assign_page_fonts(state);
  // The empty entry 0, the leaning font, and the two upright groups merged into one.
  EXPECT_EQ(state.fonts.size(), 3);
  EXPECT_NE(state.galley.letters.front().group, state.galley.letters[state.galley.batch_size - 2].group);
}

}  // namespace
}  // namespace tevk
