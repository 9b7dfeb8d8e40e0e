/*
 * Checks how letters are gathered into words and what is then known of these: neighbours, means,
 * ends of sentences, small capitals, weight and slant. type() makes a new state, types the text
 * and builds the words; the tests then read the words, or change letters and call the word
 * functions on them. The votes are tested on single words without a page.
 */
#include "engine/fcon/words.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/fcon/bold/word_slant.h"
#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

class FconWords : public testing::Test {
 protected:
  FconWords() { page_.Attach(kOcrImage, std::make_unique<CImage>(10, 10, 1)); }

  std::string text_of(const FCON_WORD& word) {
    std::string text;
    for (const FCON_LETTER& letter : state_->galley.letters_of(word)) text += static_cast<char>(letter.code);
    return text;
  }
  GALLEY& type(std::string_view text) {
    // Replaces the former state, so references to its galley end here.
    state_.emplace(page_, *page_.GetImage(kOcrImage));
    TypedText(state_->galley).type(text);
    build_fcon_words(*state_);
    return state_->galley;
  }

  CPage page_;
  // Built from page_ and declared after it, so it is destroyed first.
  std::optional<FCON_STATE> state_;
};

TEST_F(FconWords, KnowTheirLettersAndNeighbours) {
  const GALLEY& galley = type("A well-known 12\nof");
  ASSERT_EQ(galley.words.size(), 4u);
  const FCON_WORD& word = galley.words[1];
  EXPECT_EQ(text_of(word), "well-known");
  // Counted from the word's own first letter: "well" has 0 to 3. A word without a hyphen has -1.
  EXPECT_EQ(word.hyphen, 4);
  EXPECT_EQ(word.alphanumeric, 9);
  EXPECT_EQ(galley.words[0].hyphen, -1);
  EXPECT_EQ(galley.words[0].capitals, 1);
  EXPECT_EQ(word_digit_count(galley, galley.words[2]), 2);
  // The answer is -1 where a neighbour is missing or on another line: word 2 ends the first line
  // and word 3 begins the second.
  EXPECT_EQ(previous_word_in_line(galley, 0), -1);
  EXPECT_EQ(previous_word_in_line(galley, 1), 0);
  EXPECT_EQ(next_word_in_line(galley, 2), -1);
  EXPECT_EQ(previous_word_in_line(galley, 3), -1);
}

TEST_F(FconWords, TakeMeansOfTheirLetters) {
  GALLEY& galley = type("x la7 7 x");
  const int strokes[] = {0, 4, 6, 20, 9};  // of "xla77"
  for (int i = 0; i < 5; ++i) galley.letters[i].stroke_width = strokes[i];
  galley.letters[1].ink_percent = 90;  // l has no white of its own
  // type() built the words before the strokes were set, so their means must be taken again. In
  // "la7" the digit's 20 doesn't count, which leaves (4 + 6) / 2 = 5; a word of digits alone keeps
  // their 9.
  build_fcon_words(*state_);
  EXPECT_EQ(galley.words[1].stroke_width, 5);
  EXPECT_EQ(galley.words[1].ink_percent, 50);
  EXPECT_EQ(galley.words[2].stroke_width, 9);
}

TEST_F(FconWords, EndSentences) {
  const struct {
    const char* text;
    bool ends;  // the sentence with its first word
  } cases[] = {{"Why? It is", true}, {"end. It is", true},    {"A. Dumas is", false},
               {"a.m. It", false},   {"the next one", false}, {"end\nIt is a longer line\n", true}};
  for (const auto& [text, ends] : cases) {
    const GALLEY& galley = type(text);
    // The points in "A." and "a.m." don't end a sentence, while a short line before a capital does
    // so without a point.
    EXPECT_EQ(galley.words[0].flags.has(WordMark::sentence_end), ends) << text;
    EXPECT_EQ(galley.words[1].flags.has(WordMark::sentence_start), ends) << text;
  }
}

TEST_F(FconWords, MarkSmallCapitals) {
  GALLEY& galley = type("AND And ALL");
  galley.letters[1].height = galley.letters[2].height = 20;
  // Being 20 high from row 30, N and D still stand on the baseline at 50, like the A.
  galley.letters[1].top = galley.letters[2].top = 30;
  mark_small_capital_words(galley);
  EXPECT_TRUE(galley.letters[0].status.has(LetterStatus::first_capital));
  // Only the capitals of AND differ in height, so ALL and And keep their weight known.
  const int known[] = {0, 0, 0, 1, 1, 1, 1, 1, 1};
  for (int i = 0; i < 9; ++i) EXPECT_EQ(galley.letters[i].status.has(LetterStatus::weight_unknown), !known[i]) << i;
}

TEST(WordVotes, AreOverruledBySureLetters) {
  FCON_WORD word;
  word.against_bold = 1;
  word_bold_vote(word);
  EXPECT_FALSE(word.flags.has(WordMark::bold));
  word_bold_vote(word);
  EXPECT_TRUE(word.flags.has(WordMark::bold));
  word.for_bold = 1;
  word_not_bold_vote(word);
  EXPECT_TRUE(word.flags.has(WordMark::bold));
  word_not_bold_vote(word);
  EXPECT_FALSE(word.flags.has(WordMark::bold));
  word.against_bold = 2;
  // One letter against bold is overcome by the second vote; against two, even five votes don't
  // suffice.
  for (int i = 0; i < 5; ++i) word_bold_vote(word);
  EXPECT_FALSE(word.flags.has(WordMark::bold));
}

TEST(WordVotes, WeighWhatLettersTell) {
  constexpr LetterScore kBold{12, 1}, kRegular{12, -1};
  const struct {
    std::vector<LetterScore> letters;
    WordMark mark;
  } cases[] = {{{kBold, kBold, kBold, kBold}, WordMark::set_bold},
               {{kBold, kBold}, WordMark::bold},
               {{kBold, kRegular}, WordMark::set_regular}};
  for (const auto& [letters, mark] : cases) {
    FCON_WORD word;
    word_score_decision(word, letters);
    // Compares all flags, so no mark beside the expected one may be set.
    EXPECT_EQ(word.flags, Flags(mark));
  }
}

TEST_F(FconWords, StandUprightWhenTheirStemsDo) {
  GALLEY& galley = type("il is");
  for (FCON_LETTER& letter : galley.letters) {
    letter.style = LetterStyle::Italic;
    letter.slant_state = SlantState::measured;
  }
  galley.letters[1].slant_state.set(SlantState::upright);
  for (const int word : {0, 1}) word_upright_from_stems(galley, word);
  // One upright stem, the l, is enough to clear the i as well; "is" has none and stays italic.
  EXPECT_FALSE(galley.letters[0].style.has(LetterStyle::Italic));
  EXPECT_TRUE(galley.words[0].flags.has(WordMark::set_regular));
  EXPECT_TRUE(galley.letters[2].style.has(LetterStyle::Italic));
}

}  // namespace
}  // namespace tevk
