/*
 * Mixes made-up numbers, codes, web and mail addresses and capitals into running text.
 * with_figures goes through each paragraph word by word and draws by chance what happens to a word
 * and what follows it. make_figure and make_address fill in random patterns, the latter with words
 * of the same paragraph. All chance comes from the caller's Random, so another order of draws
 * gives another text.
 */
#include "tools/models/language/figures.h"

#include <algorithm>
#include <ranges>
#include <string_view>
#include <vector>

#include "host/text/characters.h"

namespace tevk {
namespace {

// Chances of one in so many, drawn separately for each word: the same word can stand in capitals
// and be followed by both a figure and an address.
constexpr int kWordsToAFigure = 8;
constexpr int kWordsToCapitals = 20;
constexpr int kWordsToAnAddress = 60;

/// '*' stands for a word of the text.
constexpr std::u16string_view kAddresses[] = {
    u"*@*.com",   u"*.*@*.com",          u"*@*.org",         u"*.*@*.edu", u"www.*.com",
    u"www.*.org", u"http://www.*.com/*", u"https://*.org/*",
};

/// '9' stands for any digit, 'A' for any capital, '1' for a first digit, which is no 0, and 'l' for a one. Round
/// figures are frequent, and numbers that are filled up with zeros. A one that stands alone is about as frequent as the
/// word "I".
constexpr std::u16string_view kPatterns[] = {
    u"1999",    u"1999",    u"2029",       u"9.99",  u"19.9",   u"19%",        u"9.9%",   u"$1,999", u"$19.99",
    u"1,999",   u"19,999",  u"19/9",       u"1/19",  u"19:99",  u"1999-99",    u"(99)",   u"(199)",  u"19/19/99",
    u"1999A",   u"A19",     u"A9",         u"AA19",  u"19",     u"199",        u"9",      u"19.",    u"199-9999,",
    u"+1.9",    u"-19",     u"19x",        u"1,000", u"19,000", u"$1,000,000", u"100",    u"100%",   u"19.00",
    u"$199.00", u"0099999", u"0000019999", u"II",    u"III",    u"IV",         u"VI",     u"VII",    u"IX",
    u"XII",     u"AAAA",    u"AA.A",       u"A.A.",  u"(AAA)",  u"[19]",       u"AA-199", u"19A",    u"l",
    u"l",       u"l",       u"l",          u"l",     u"l",
};

std::u16string make_figure(Random& random) {
  std::u16string figure(random.one_of(kPatterns));
  // Signs without a role in the patterns stay, such as commas, zeros and the letters of Roman
  // figures: "$1,999" may become "$4,072".
  for (char16_t& code : figure) {
    if (code == u'9') code = static_cast<char16_t>(u'0' + random.between(0, 9));
    if (code == u'1') code = static_cast<char16_t>(u'1' + random.between(0, 8));
    // Has to come after the test for '1', which would otherwise draw this one again.
    if (code == u'l') code = u'1';
    if (code == u'A') code = static_cast<char16_t>(u'A' + random.between(0, 25));
  }
  return figure;
}

std::u16string make_address(std::span<const std::u16string> words, Random& random) {
  std::u16string address;
  for (const char16_t code : random.one_of(kAddresses)) {
    if (code != u'*') {
      address += code;
      continue;
    }
    const std::u16string& word = random.one_of(words);
    std::ranges::copy_if(word, std::back_inserter(address), ChrUIsAlpha);
  }
  std::ranges::transform(address, address.begin(), ChrUConv2Lower);
  return address;
}

}  // namespace

Prose with_figures(std::span<const std::u16string> prose, Random& random) {
  Prose mixed;
  for (const std::u16string& paragraph : prose) {
    std::u16string& text = mixed.emplace_back();
    std::vector<std::u16string> words;
    // All words are gathered first, because an address may take any of them, also later ones.
    for (const auto part : std::views::split(paragraph, u' ')) words.emplace_back(part.begin(), part.end());
    // A copy, so that capitals don't get into the list that addresses draw from.
    for (std::u16string word : words) {
      if (random.one_in(kWordsToCapitals)) std::ranges::transform(word, word.begin(), ChrUConv2Upper);
      text += (text.empty() ? u"" : u" ") + word;
      if (random.one_in(kWordsToAFigure)) text += u" " + make_figure(random);
      if (random.one_in(kWordsToAnAddress)) text += u" " + make_address(words, random);
    }
  }
  return mixed;
}

}  // namespace tevk
