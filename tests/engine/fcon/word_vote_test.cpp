/*
 * Checks how CBold settles words as bold or regular and how it tells upright letters from slanted
 * ones. Two tests vote over typed words, whose letters get their ink and strokes by the sign that
 * begins the word; another starts from marks that are partly wrong and lets the ink revise them.
 * There the letters get their values before build_fcon_words, which takes the words' means from
 * them. The last test draws real fonts and needs no words.
 */
#include <gtest/gtest.h>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/words.h"
#include "engine/params/fcon.h"
#include "tests/engine/fcon/set_page.h"
#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

class VotedWords : public testing::Test {
 protected:
  VotedWords() { page_.Attach(kOcrImage, std::make_unique<CImage>(3000, 3000, 1)); }
  // The setting is global, so a test that changes it must not leave it to the next.
  ~VotedWords() override { fcon_bold_context = 0; }

  /// Words that begin with '*' have bold letters, those with '+' are about as dark. Answers the text with a
  /// '*' before each word that was voted bold.
  std::string vote(std::string_view text) {
    FCON_STATE state(page_, *page_.GetImage(kOcrImage));
    GALLEY& galley = state.galley;
    TypedText(galley).type(text);
    std::string marks;
    char mark = ' ';
    for (FCON_LETTER& letter : galley.letters) {
      if (letter.is_line_end()) continue;
      // The sign is the first letter of its word, so it holds for all letters up to the next
      // word's start.
      if (letter.status.has(LetterStatus::word_start)) mark = static_cast<char>(letter.code);
      const bool is_dark = mark == '*' || mark == '+';
      letter.ink_percent = is_dark ? 62 : 45;
      // Digits get wide strokes in regular words too, yet numbers must not be voted bold for that.
      const bool has_wide_strokes = mark == '*' || is_digit(letter);
      letter.stroke_width = has_wide_strokes ? 6 : is_dark ? 5 : 4;
      letter.status.set(LetterStatus::bold, mark == '*');
      letter.group = 1;
    }
    // Entry 0 stays unused; the letters' group 1 picks the font, and 30 is the height at which
    // capitals are typed.
    state.fonts.resize(2);
    state.fonts[1].cap_height = 30;
    build_fcon_words(state);
    CBold(state).voteWords();
    for (const FCON_WORD& word : galley.words) {
      if (!marks.empty()) marks += ' ';
      if (word.flags.has(WordMark::bold)) marks += '*';
      // Signs are left out, so that a '*' in the answer can only come from a vote.
      for (const FCON_LETTER& letter : galley.letters_of(word))
        if (!letter.punctuation) marks += static_cast<char>(letter.code);
    }
    return marks;
  }

  CPage page_;
};

TEST_F(VotedWords, FollowTheirLettersAndNeighbours) {
  const struct {
    const char* what;
    const char* text;
    const char* voted;
  } cases[] = {
      {"one bold word", "maps *show what lies ahead\n", "maps *show what lies ahead"},
      {"as dark as its bold neighbours", "maps *show +what *lies ahead of all\n",
       "maps *show *what *lies ahead of all"},
      {"lighter than its bold neighbours", "maps *show what *lies ahead of all\n",
       "maps *show what *lies ahead of all"},
      {"numbers", "pay 20 of the 41 now and 35 later\n", "pay 20 of the 41 now and 35 later"},
      {"eight of ten", "*one *two *three *four *five\n*six *seven *eight nine ten\n",
       "*one *two *three *four *five *six *seven *eight *nine *ten"},
  };
  // Between bold neighbours, a word turns bold only if it is dark itself; but when eight of ten
  // words are bold, the last two follow although they are light.
  for (const auto& c : cases) EXPECT_EQ(vote(c.text), c.voted) << c.what;
}

TEST_F(VotedWords, SpreadOnlyWhenAsked) {
  constexpr const char* kText = "maps *show +what +lies ahead of all\n";
  EXPECT_EQ(vote(kText), "maps *show what lies ahead of all");
  // Bold may now pass from "show" to "what" and on to "lies", which are both dark; the light
  // "ahead" ends it.
  fcon_bold_context = 1;
  EXPECT_EQ(vote(kText), "maps *show *what *lies ahead of all");
}

// Those with '+' have the ink of bold words, those with '-' that of regular ones.
TEST_F(VotedWords, GiveWayToTheirInk) {
  FCON_STATE state(page_, *page_.GetImage(kOcrImage));
  GALLEY& galley = state.galley;
  std::string text;
  // The first four entries are repeated four times, which gives eight plain and eight bold words
  // to compare the two odd ones with. All spell the same word, so their letters differ in ink
  // alone.
  for (const char* words : {"nation ", "*nation ", "nation ", "*nation ", "+nation ", "-nation "})
    for (int i = 0; i < (words[0] == '+' || words[0] == '-' ? 1 : 4); ++i) text += words;
  TypedText(galley).type(text + "\n");
  char mark = ' ';
  for (FCON_LETTER& letter : galley.letters) {
    if (letter.is_line_end()) continue;
    if (letter.status.has(LetterStatus::word_start)) mark = static_cast<char>(letter.code);
    letter.group = 1;
    // An n of 16 by 20 pixels has 192 black ones at 60 percent and 144 at 45.
    letter.black_pixels = letter.width * letter.height * (mark == '*' || mark == '+' ? 60 : 45) / 100;
  }
  state.fonts.resize(2);
  build_fcon_words(state);
  const auto first_letter = [&](const FCON_WORD& word) { return galley.letters[word.first].code; };
  // The marks can be set only now that the words are built. '-' starts wrongly as bold and '+' as
  // regular; the ink must turn both.
  for (FCON_WORD& word : galley.words)
    word.flags.set(WordMark::bold, first_letter(word) == '*' || first_letter(word) == '-');
  CBold(state).revise_by_ink();
  for (const FCON_WORD& word : galley.words)
    EXPECT_EQ(word.flags.has(WordMark::bold), first_letter(word) == '*' || first_letter(word) == '+');
}

/// Letters of a font whose outlines say that they stand upright.
int count_upright(const std::string& font, std::u32string_view letters) {
  const Face face(kFontFolder + font, 60);
  CPage page;
  page.Attach(kOcrImage, std::make_unique<CImage>(1200, 200, 1));
  FCON_STATE state(page, *page.GetImage(kOcrImage));
  int left = 50;
  for (const char32_t character : letters) {
    const I2BOX ink = face.ink_box(character).value();
    FCON_LETTER& letter = state.galley.letters.emplace_back();
    letter.code = static_cast<uint16_t>(character);
    letter.left = left + ink.left;
    // The ink box is relative to the pen, which stands on the baseline in row 100.
    letter.top = 100 + ink.top;
    letter.width = ink.width();
    letter.height = ink.height();
    left = face.draw(*page.GetImage(kOcrImage), left, 100, {&character, 1}) + 10;
  }
  state.galley.batch_size = static_cast<int>(letters.size());
  CBold(state).classifyItalic();
  return static_cast<int>(std::ranges::count_if(state.galley.letters, [](const FCON_LETTER& letter) {
    // A letter whose slant wasn't measured doesn't count as upright.
    return letter.slant_state.has(SlantState::measured) && letter.slant_state.has(SlantState::upright);
  }));
}

TEST(StemsOfLetters, TellUprightFromItalic) {
  constexpr std::u32string_view kStems = U"HILTEFDPbdhl";
  for (const char* family : {"liberation/LiberationSans-", "liberation/LiberationSerif-"}) {
    // Of 12 letters, at least 11 must be upright in the regular font and at most 5 in the italic
    // one.
    EXPECT_GT(count_upright(family + std::string("Regular.ttf"), kStems), 10);
    EXPECT_LT(count_upright(family + std::string("Italic.ttf"), kStems), 6);
  }
}

}  // namespace
}  // namespace tevk
