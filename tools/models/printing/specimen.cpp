#include "tools/models/printing/specimen.h"

#include <string_view>

namespace tevk {
namespace {

constexpr std::u16string_view kSmall = u"eeeeettttaaaaooooiiinnnsssrrrhhhlllddccuummffppggwwyybbvkjxqz";
constexpr std::u16string_view kCapitals = u"AABBCCDDEEFFGGHHIIJKKLLMMNNOOPPQRRSSTTUUVVWWXYYZ";
constexpr std::u16string_view kFigures = u"0123456789";
constexpr std::u16string_view kAfterWords = u",,,,,....::;!?";
constexpr std::u16string_view kInWords = u"----//&'\"";

std::u16string word(Random& random) {
  const int kind = random.between(0, 19);
  const bool is_number = kind < 3, is_in_capitals = kind == 3, is_name = kind < 8;
  const std::u16string_view characters = is_number ? kFigures : is_in_capitals ? kCapitals : kSmall;
  std::u16string word;
  for (int length = random.between(2, 9); length > 0; --length) word += random.one_of(characters);
  if (is_name && !is_number) word[0] = random.one_of(kCapitals);
  if (kind == 9) word.insert(word.size() / 2, 1, random.one_of(kInWords));
  if (random.one_in(5)) word += random.one_of(kAfterWords);
  return word;
}

}  // namespace

std::vector<std::u16string> specimen_text(int words, Random& random) {
  constexpr int kWordsOfParagraph = 60;
  std::vector<std::u16string> paragraphs;
  for (int i = 0; i < words; ++i) {
    if (i % kWordsOfParagraph == 0) paragraphs.emplace_back();
    paragraphs.back() += word(random) + u' ';
  }
  return paragraphs;
}

}  // namespace tevk
