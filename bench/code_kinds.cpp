// Prints numbers, codes and addresses that stand in no word list and reads them: bench_code_kinds [FONT...]. Tells for
// each kind how many are right, how many of those that the engine is sure of, and what became of the others.
#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include "bench/judged_word.h"
#include "bench/rate.h"
#include "bench/read_page.h"
#include "engine/face/engine_context.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "host/text/utf8.h"
#include "tools/models/printing/printed_page.h"

namespace {

using namespace tevk;

// Makes up words from patterns, prints a page of them in a given font and size, reads it back and
// judges the words found against the letters printed. For each kind it keeps two rates, one over
// all words and one over those the engine was sure of, so that false certainty shows. make_word
// and the printing draw on one random sequence, seeded in measure.
constexpr int kWordsOfPage = 420;
// Limits only what is listed; mistakes beyond it still count in the rates.
constexpr std::size_t kShownMistakes = 24;

constexpr const char* kFonts[] = {
    "/usr/share/fonts/truetype/adf/GilliusADF-Regular.otf",
    "/usr/share/fonts/opentype/b612/B612-Regular.otf",
    "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf",
    "/usr/share/fonts/truetype/liberation/LiberationSerif-Regular.ttf",
};

/// Words of one kind. '9' stands for any digit, 'A' for any capital, 'a' for any small letter, '*' for an English word;
/// what stands between braces is taken as it is.
struct Kind {
  const char* name;
  std::vector<std::u16string_view> patterns;
};
// Braces are needed wherever a letter must not vary: u"{FY}99{E}" may give FY27E, while without
// them the A in a word such as FAX would become some other capital.
const std::array kKinds = {
    Kind{"numbers", {u"99", u"999", u"9,999", u"99.9", u"-99", u"(99.9)", u"99%", u"9,999,999", u"$99.99"}},
    Kind{"long numbers", {u"999999999", u"99999999999999", u"999-999-9999", u"9999 9999", u"0009999999"}},
    Kind{"dates", {u"99/99/9999", u"99/99/99", u"9/9/99", u"99:99", u"9999-99-99", u"{Q}9", u"{FY}99{E}", u"99{E}"}},
    Kind{"stock codes", {u"(AAAA{.O})", u"(AAA{.N})", u"AAAA{.O}", u"AAA", u"AAAA", u"(AAAA)", u"(AAA)"}},
    Kind{"part numbers", {u"A999", u"AA-9999", u"9A99", u"A9A99A9", u"999A", u"AAA99999999", u"99AA"}},
    Kind{"addresses", {u"*.*{@}*{.com}", u"{www.}*{.com}", u"{http://}*{.org/}*", u"*{@}*{.net}"}},
    Kind{"references",
         {u"[99]", u"[9]", u"(a)", u"(9)", u"9/9", u"{and/or}", u"9)", u"{I}", u"{III}", u"{IV.}", u"#99"}},
};

std::vector<std::u16string> read_words() {
  std::ifstream file(data_file("en.words"));
  std::vector<std::u16string> words;
  for (std::string line; std::getline(file, line);) {
    // Leaves out names, hyphens and accents. An empty line passes here, but fails the test of
    // length, which lets through 4 to 9 letters.
    const bool is_plain = std::ranges::all_of(line, [](char letter) { return letter >= 'a' && letter <= 'z'; });
    if (is_plain && line.size() > 3 && line.size() < 10) words.push_back(utf16_from_utf8(line));
  }
  return words;
}

std::u16string make_word(std::u16string_view pattern, Random& random) {
  std::u16string word;
  bool as_it_is = false;
  for (const char16_t code : pattern) {
    // Braces are tested first and literal text second, so that a 9 or an a between braces never
    // reaches the branches that replace it. The braces themselves are not printed.
    if (code == u'{' || code == u'}') {
      as_it_is = code == u'{';
    } else if (as_it_is) {
      word += code;
    } else if (code == u'*') {
      // The list is read at the first '*' and kept for all later words.
      static const std::vector<std::u16string> words = read_words();
      word += random.one_of(words);
    } else if (code == u'9') {
      word += static_cast<char16_t>(u'0' + random.between(0, 9));
    } else if (code == u'A' || code == u'a') {
      // Serves both cases, as the offset of 0 to 25 is added to the 'A' or 'a' of the pattern
      // itself.
      word += static_cast<char16_t>(code + random.between(0, 25));
    } else {
      word += code;
    }
  }
  return word;
}

std::u16string make_text(const Kind& kind, Random& random) {
  std::u16string text;
  for (int i = 0; i < kWordsOfPage; ++i) {
    text += (text.empty() ? u"" : u" ") + make_word(random.one_of(kind.patterns), random);
  }
  return text;
}

void measure(const Kind& kind, const char* font, int em) {
  // Seeded by the size alone, and the text is drawn before the printing: each font gets the same
  // words of a kind at the same size, so fonts can be compared.
  Random random(em);
  const PrintedPage printed = print_page(std::vector{make_text(kind, random)}, {.font = font, .em = em}, random);
  PageRead page(printed.image);
  const PageTruth truth(printed.letters);
  Rate words, sure_words;
  std::string mistakes;
  std::size_t shown = 0;
  for (const POLY_REGN* region : page.context().text_regions) {
    // Goes through the words that the engine found. A printed word for which it found nothing adds
    // to neither rate.
    for (const WORD_POSITION& position : region->word_positions) {
      const JudgedWord word(position, truth);
      words.add(word.is_right);
      if (word.is_sure) sure_words.add(word.is_right);
      // The order of the tests matters: shown goes up for wrong words only.
      if (word.is_right || ++shown > kShownMistakes) continue;
      // Listed as printed>read, with a '!' if the engine was sure of the wrong reading.
      mistakes += " " + utf8_from_utf16(word.printed) + ">" + utf8_from_utf16(word.reading.text);
      if (word.is_sure) mistakes += "!";
    }
  }
  std::printf("%5.1f %% right, of %4d sure ones %5.1f %%  %s %d:%s\n", words.percent(), sure_words.all,
              sure_words.percent(), kind.name, em, mistakes.c_str());
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<const char*> fonts(arguments + 1, arguments + count);
  if (fonts.empty()) fonts.assign(std::begin(kFonts), std::end(kFonts));
  for (const char* font : fonts) {
    std::puts(font);
    for (const Kind& kind : kKinds)
      for (const int em : {36, 50}) measure(kind, font, em);
  }
}
