/*
 * Makes up paragraphs of random words from weighted lists of characters. Each word first draws its
 * kind, which decides between figures, capitals, names and plain letters, and may then get a sign
 * inside or after it. Given Greek or Cyrillic letters, four in five words that aren't numbers are
 * built from those instead.
 */
#include "tools/models/printing/specimen.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "host/text/characters.h"
#include "tools/models/printing/letter_frequency.h"

namespace tevk {
namespace {

// Repeats serve as weights, since one character is picked at random: e comes five times as often
// as z.
constexpr std::u16string_view kSmall = u"eeeeettttaaaaooooiiinnnsssrrrhhhlllddccuummffppggwwyybbvkjxqz";
constexpr std::u16string_view kCapitals = u"AABBCCDDEEFFGGHHIIJKKLLMMNNOOPPQRRSSTTUUVVWWXYYZ";
constexpr std::u16string_view kFigures = u"0123456789";
constexpr std::u16string_view kAfterWords = u",,,,,....::;!?";
constexpr std::u16string_view kInWords = u"----//&'\"";

/// Small Greek and Cyrillic letters, frequent ones more often.
std::u16string other_letters(std::u16string_view characters) {
  constexpr char16_t kFirstGreek = 0x370;
  std::u16string letters;
  for (const char16_t character : characters)
    if (character >= kFirstGreek && ChrUIsLower(character))
      letters.append(static_cast<std::size_t>(std::ceil(letter_frequency(character) / 3)), character);
  return letters;
}

std::u16string word_of(std::u16string_view letters, bool is_in_capitals, bool is_name, Random& random) {
  std::u16string word;
  for (int length = random.between(2, 9); length > 0; --length) word += random.one_of(letters);
  // `is_name` counts as 0 or 1 here, so either the first letter or none is raised. The sign is
  // added afterwards.
  std::transform(word.begin(), is_in_capitals ? word.end() : word.begin() + is_name, word.begin(), ChrUConv2Upper);
  if (random.one_in(5)) word += random.one_of(kAfterWords);
  return word;
}

std::u16string word(Random& random, std::u16string_view others) {
  // Of 20 kinds, 0 to 2 are numbers, 3 is all capitals, 4 to 7 begin with a capital, and 9 has a
  // sign inside.
  const int kind = random.between(0, 19);
  const bool is_number = kind < 3, is_in_capitals = kind == 3, is_name = kind < 8;
  if (!others.empty() && !is_number && !random.one_in(5)) return word_of(others, is_in_capitals, is_name, random);
  const std::u16string_view characters = is_number ? kFigures : is_in_capitals ? kCapitals : kSmall;
  std::u16string word;
  for (int length = random.between(2, 9); length > 0; --length) word += random.one_of(characters);
  if (is_name && !is_number) word[0] = random.one_of(kCapitals);
  // Words have two characters at least, so the sign always stands between two: in one of five it
  // goes behind the second.
  if (kind == 9) word.insert(word.size() / 2, 1, random.one_of(kInWords));
  if (random.one_in(5)) word += random.one_of(kAfterWords);
  return word;
}

}  // namespace

std::vector<std::u16string> specimen_text(int words, Random& random, std::u16string_view characters) {
  constexpr int kWordsOfParagraph = 60;
  const std::u16string others = other_letters(characters);
  std::vector<std::u16string> paragraphs;
  for (int i = 0; i < words; ++i) {
    // True for the first word too, so `back()` has a paragraph to add to. 400 words make six full
    // paragraphs and one of 40.
    if (i % kWordsOfParagraph == 0) paragraphs.emplace_back();
    paragraphs.back() += word(random, others) + u' ';
  }
  return paragraphs;
}

}  // namespace tevk
