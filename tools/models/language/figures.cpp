#include "tools/models/language/figures.h"

#include <algorithm>
#include <ranges>
#include <string_view>

#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kWordsToAFigure = 8;
constexpr int kWordsToCapitals = 20;

/// '9' stands for any digit, 'A' for any capital, and '1' for a first digit, which is no 0. Round figures are frequent,
/// and numbers that are filled up with zeros.
constexpr std::u16string_view kPatterns[] = {
    u"1999",       u"1999",     u"2029",      u"9.99",  u"19.9",    u"19%",     u"9.9%",       u"$1,999",
    u"$19.99",     u"1,999",    u"19,999",    u"19/9",  u"1/19",    u"19:99",   u"1999-99",    u"(99)",
    u"(199)",      u"19/19/99", u"1999A",     u"A19",   u"A9",      u"AA19",    u"19",         u"199",
    u"9",          u"19.",      u"199-9999,", u"+1.9",  u"-19",     u"19x",     u"1,000",      u"19,000",
    u"$1,000,000", u"100",      u"100%",      u"19.00", u"$199.00", u"0099999", u"0000019999",
};

std::u16string make_figure(Random& random) {
  std::u16string figure(kPatterns[random.between(0, std::size(kPatterns) - 1)]);
  for (char16_t& code : figure) {
    if (code == u'9') code = static_cast<char16_t>(u'0' + random.between(0, 9));
    if (code == u'1') code = static_cast<char16_t>(u'1' + random.between(0, 8));
    if (code == u'A') code = static_cast<char16_t>(u'A' + random.between(0, 25));
  }
  return figure;
}

}  // namespace

Prose with_figures(std::span<const std::u16string> prose, Random& random) {
  Prose mixed;
  for (const std::u16string& paragraph : prose) {
    std::u16string& text = mixed.emplace_back();
    for (const auto part : std::views::split(paragraph, u' ')) {
      std::u16string word(part.begin(), part.end());
      if (random.between(1, kWordsToCapitals) == 1) std::ranges::transform(word, word.begin(), ChrUConv2Upper);
      text += (text.empty() ? u"" : u" ") + word;
      if (random.between(1, kWordsToAFigure) == 1) text += u" " + make_figure(random);
    }
  }
  return mixed;
}

}  // namespace tevk
