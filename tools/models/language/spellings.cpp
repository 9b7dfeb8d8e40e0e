/*
 * Makes a sorted word list out of given numerals, a given list and, if wanted, the words of
 * running text. The prose is counted first, since these counts decide which short words and single
 * letters stay and which capitals a word from prose gets. Words are matched by their small
 * letters, while the spelling is what is written out.
 */
#include "tools/models/language/spellings.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <vector>

#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kTrustedUses = 2;
constexpr std::size_t kShortWord = 3;
constexpr int kUsesOfShortWord = 3;
/// Letters that stand alone are words only where they are as frequent as "I": once in so many words.
constexpr int kWordsToALetter = 1000;

std::u16string in_small_letters(std::u16string_view word) {
  std::u16string small(word);
  std::ranges::transform(small, small.begin(), ChrUConv2Lower);
  return small;
}

/// How a word is written, and how often it was.
struct WordUse {
  std::u16string spelling;
  int count = 0;

  /// Capitals may come from the start of a sentence: the spelling with the fewest holds.
  void add(std::u16string_view word) {
    // A word seen as "The" and later as "the" is kept as "the"; with equally many capitals the
    // earlier spelling stays.
    const auto capitals = [](std::u16string_view spelling) { return std::ranges::count_if(spelling, ChrUIsUpper); };
    if (count++ == 0 || capitals(word) < capitals(spelling)) spelling = word;
  }
};

struct WordUses {
  std::map<std::u16string, WordUse> words;  // by small letters
  std::map<char16_t, int> lone_letters;     // as they were written
  int all = 0;

  void add(std::u16string_view word) {
    ++all;
    words[in_small_letters(word)].add(word);
    if (word.size() == 1) ++lone_letters[word[0]];
  }
  int count(const std::u16string& small) const {
    const auto found = words.find(small);
    return found == words.end() ? 0 : found->second.count;
  }
  // Capital and small letter are judged apart. Of 50,500 words a thousandth is 50, so a letter
  // that stood alone 49 times goes and one with 50 stays. Below 1000 words the limit is 0, and
  // only letters never seen alone go.
  bool is_mere_letter(std::u16string_view spelling) const {
    if (spelling.size() != 1) return false;
    const auto found = lone_letters.find(spelling[0]);
    return found == lone_letters.end() || found->second < all / kWordsToALetter;
  }
};

WordUses count_words(const Prose& prose) {
  WordUses uses;
  for (const std::u16string& paragraph : prose) {
    for (std::size_t i = 0; i < paragraph.size();) {
      std::size_t end = i;
      // An apostrophe belongs to a word only between letters: "don't" is one word, while quotes
      // around a word are left out.
      while (end < paragraph.size() &&
             (ChrUIsAlpha(paragraph[end]) ||
              (paragraph[end] == u'\'' && end > i && end + 1 < paragraph.size() && ChrUIsAlpha(paragraph[end + 1]))))
        ++end;
      if (end > i) uses.add({paragraph.data() + i, end - i});
      i = end + 1;
    }
  }
  return uses;
}

}  // namespace

std::u16string make_spellings(const SpellingSources& sources) {
  const WordUses uses = count_words(sources.prose);
  std::vector<std::pair<std::u16string, std::u16string>> words;  // small letters and spelling
  for (const std::u16string_view numeral : sources.numerals) words.emplace_back(in_small_letters(numeral), numeral);
  for (const auto line : std::views::split(sources.list, u'\n')) {
    const std::u16string_view spelling(line.begin(), line.end());
    std::u16string small = in_small_letters(spelling);
    const bool is_rare =
        sources.drop_rare_short && spelling.size() <= kShortWord && uses.count(small) < kUsesOfShortWord;
    if (!spelling.empty() && !is_rare) words.emplace_back(std::move(small), spelling);
  }
  if (sources.add_from_prose) {
    for (const auto& [small, use] : uses.words)
      if (use.count >= kTrustedUses) words.emplace_back(small, use.spelling);
  }
  // Numerals and words of the list have to pass this as well.
  std::erase_if(words, [&](const auto& word) { return uses.is_mere_letter(word.second); });
  std::ranges::sort(words);
  // Removes only neighbours that are equal, hence the sorting before. Two spellings with the same
  // small letters both stay.
  words.erase(std::ranges::unique(words).begin(), words.end());
  std::u16string lines;
  for (const auto& [small, spelling] : words) lines += spelling + u'\n';
  return lines;
}

}  // namespace tevk
