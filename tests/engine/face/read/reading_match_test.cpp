/*
 * Builds two readings of one place from plain strings, splits both into words and checks which
 * words are matched by the room they cover. The strings fix each letter's box, so a shift of the
 * second reading is enough to part words of equal text. A second test checks how words are rated
 * by dictionary and confidence.
 */
#include "engine/face/read/reading_match.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace tevk {
namespace {

constexpr int kWidth = 10, kHeight = 20;  // of a letter

/// Lines of text in letters of one width; capitals stand for words that no dictionary has.
CLetterCont letters_of(std::u16string_view text, int left = 0) {
  CLetterCont letters;
  int x = left, y = 0;
  for (const char16_t code : text) {
    if (code == u'\n') {
      letters.AddLineEnd();
      x = left, y += 2 * kHeight;
    } else if (code == kSpaceCode) {
      // x moves on before the space is added, so the space stands at the left edge of the next
      // letter: after "the" it is put at 40, where "cat" starts.
      letters.AddSpace(x += kWidth, 1, false);
    } else {
      LETTER letter;
      letter.left = static_cast<uint16_t>(x), letter.top = static_cast<uint16_t>(y);
      letter.width = kWidth, letter.height = kHeight;
      letter.code = code;
      letter.set_in_dictionary(code >= u'a');
      letters.AddLetter(letter);
      x += kWidth;
    }
  }
  return letters;
}

/// Each match as "words|words of the other reading", with a space between these.
std::string matched(std::u16string_view text, std::u16string_view other, int shift = 0) {
  const CLetterCont letters = letters_of(text), others = letters_of(other, shift);
  const auto add_words = [](std::string& to, const CLetterCont& from, std::span<const ReadWord> words) {
    for (const ReadWord& word : words) {
      // The address tells the first word of the span, which gets no space before it.
      if (&word != words.data()) to += ' ';
      for (int i = word.first; i < word.end; ++i) to += static_cast<char>(from.GetText()[i].code);
    }
  };
  const std::vector<ReadWord> words = words_of(letters.GetText());
  std::string result;
  // Words of the first reading come out even when nothing matches them, as "a|"; words that only
  // the other reading has are left out, so "" against "a" gives nothing.
  for (const WordMatch& match : match_words(words, words_of(others.GetText()))) {
    add_words(result, letters, std::span(words).subspan(match.first, match.end - match.first));
    add_words(result += '|', others, match.others);
    result += '\n';
  }
  return result;
}

// In "in deed" the words cover 0 to 20 and 30 to 70, together the room of "indeeds". Shifted by
// 40, the second "house" covers 40 to 90 and shares only 10 of its 50 with the first.
TEST(ReadingMatch, BringsTogetherWhatCoversOnePlace) {
  const struct {
    std::u16string_view text, other;
    int shift;
    std::string_view matches;
  } cases[] = {
      {u"the cat\nsat", u"tho cat\nsat", 0, "the|tho\ncat|cat\nsat|sat\n"},
      {u"in deed it is", u"indeeds it is", 0, "in deed|indeeds\nit|it\nis|is\n"},
      {u"indeeds it", u"in deed it", 0, "indeeds|in deed\nit|it\n"},
      // Only a fifth of the words lies side by side.
      {u"house", u"house", 4 * kWidth, "house|\n"},
      {u"a\nb", u"", 0, "a|\nb|\n"},
      {u"", u"a", 0, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(matched(c.text, c.other, c.shift), c.matches);
}

TEST(ReadingMatch, RatesWordsByDictionaryAndDoubt) {
  CLetterCont letters = letters_of(u"know XYZW");
  const std::vector<ReadWord> words = words_of(letters.GetText());
  ASSERT_EQ(words.size(), 2u);
  const auto rate = [&](int first, int count) {
    return rating(letters.GetText(), std::span(words).subspan(first, count));
  };
  EXPECT_DOUBLE_EQ(rate(0, 1), 1);
  EXPECT_DOUBLE_EQ(rate(0, 2), 0.5);
  EXPECT_DOUBLE_EQ(rate(1, 1), 0);
  // Zero is not the lowest rating: one doubtful letter takes a word that is in no dictionary below
  // it.
  letters.GetText()[words[1].first].set_confidence(80);
  EXPECT_DOUBLE_EQ(rate(1, 1), -0.3);
}

}  // namespace
}  // namespace tevk
