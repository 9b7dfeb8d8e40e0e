// Prints pages in fonts that no data was learnt from, with the same text in their upper and lower halves, and tells how
// many words of both are read, with and without learning from the page:
// bench_unknown_fonts TEXT [FONT...]
#include <array>
#include <cstdio>
#include <ranges>
#include <string>
#include <vector>

#include "bench/read_page.h"
#include "bench/text_and_fonts.h"
#include "engine/params/recog.h"
#include "tools/models/language/prose.h"
#include "tools/models/printing/printed_page.h"
#include "tools/run_tool.h"

namespace {

using namespace tevk;

constexpr const char* kFonts[] = {
    "opentype/sortsmill/GoudyBookletter1911.otf",
    "opentype/didot/GFSDidot.otf",
    "opentype/didot/GFSDidotItalic.otf",
    "opentype/urw-base35/Z003-MediumItalic.otf",
    "opentype/b612/B612-Regular.otf",
    "opentype/dosis/Dosis-Medium.otf",
    "opentype/junicode/JunicodeTwoBeta-CondensedItalic.otf",
    "opentype/neohellenic/GFSNeohellenicIt.otf",
    "truetype/adf/AccanthisADFStd-Regular.otf",
    "truetype/adf/BerenisADFPro-Italic.otf",
    "truetype/adf/GilliusADF-CondItalic.otf",
    "truetype/adf/LibrisADFStd-Italic.otf",
    "truetype/adf/RomandeADFScriptStd-Italic.otf",
    "truetype/adf/TribunADFStd-CondItalic.otf",
    "truetype/comfortaa/Comfortaa-Regular.ttf",
    "truetype/fonts-century-catalogue/Century-Catalogue.ttf",
};
constexpr int kPagesOfFont = 2;

struct Word {
  std::u16string text;
  I2BOX box;
};

std::vector<Word> words_of(const PrintedPage& page) {
  std::vector<Word> words;
  for (const PlacedLetter& letter : page.letters) {
    if (static_cast<std::size_t>(letter.word) >= words.size()) words.resize(letter.word + 1);
    words[letter.word].text += letter.text;
    words[letter.word].box |= letter.box;
  }
  return words;
}

/// Words that were read right, in percent, of both halves. What is learnt further down helps the upper half as well, so
/// it is also read without the lower one.
struct Halves {
  double upper_alone = 0;
  double upper = 0;
  double lower = 0;

  void add(const Halves& page, double weight) {
    upper_alone += weight * page.upper_alone;
    upper += weight * page.upper;
    lower += weight * page.lower;
  }
};

/// The same words in the same lines twice below each other, so that both halves are as hard to read.
PrintedPage print_twice(std::span<const std::u16string> prose, const PagePrinting& printing, Random& random) {
  constexpr std::size_t kWordsOfLine = 16;  // or more: what a last line may lack is lost from the lower half
  const std::size_t fitting = words_of(print_page(prose, printing, random)).size();
  std::u16string half;
  std::size_t words = 0;
  for (const std::u16string& paragraph : prose) {
    for (const auto word : std::views::split(paragraph, u' ')) {
      if (++words > (fitting - kWordsOfLine) / 2) return print_page(std::vector{half, half}, printing, random);
      half.append(word.begin(), word.end()).append(u" ");
    }
  }
  return {};
}

double percent_right(const CImage& image, const std::vector<Word>& words, std::size_t from, std::size_t to) {
  const std::vector<std::u16string> texts = read_words(image, words);
  int right = 0;
  for (std::size_t i = from; i < to; ++i) right += texts[i] == words[i].text;
  return 100.0 * right / static_cast<double>(to - from);
}

Halves measure(const PrintedPage& printed) {
  const std::vector<Word> words = words_of(printed);
  const std::size_t middle = words.size() / 2;
  CImage upper_half = printed.image;
  upper_half.ClearRect(tagRECT{0, words[middle].box.top, upper_half.x_size(), upper_half.y_size()});
  return {percent_right(upper_half, words, 0, middle), percent_right(printed.image, words, 0, middle),
          percent_right(printed.image, words, middle, words.size())};
}

/// With and without learning.
using Learning = std::array<Halves, 2>;

Learning measure_font(const std::string& font, const Prose& prose) {
  Learning rates;
  for (int i = 0; i < kPagesOfFont; ++i) {
    Random random(i);
    const std::size_t start = prose.size() * (i + 1) / (kPagesOfFont + 1);
    const PrintedPage page = print_twice(std::span(prose).subspan(start), {.font = font, .em = 44}, random);
    for (const bool learns : {true, false}) {
      amm_debug_control = learns;
      rates[learns ? 0 : 1].add(measure(page), 1.0 / kPagesOfFont);
    }
  }
  return rates;
}

void print(const Learning& rates, const std::string& name) {
  const auto& [learning, plain] = rates;
  const auto print_rates = [](const Halves& halves) {
    std::printf("%12.1f %6.1f %6.1f", halves.upper_alone, halves.upper, halves.lower);
  };
  print_rates(learning);
  print_rates(plain);
  std::printf("  %s\n", name.c_str());
}

}  // namespace

int main(int count, char** arguments) {
  return run_tool("bench_unknown_fonts TEXT [FONT...]", count >= 2, [=] {
    const auto [prose, fonts] = TextAndFonts(count, arguments, kFonts);
    std::puts("learning from the page      without learning\n upper alone  upper  lower       alone  upper  lower");
    Learning mean;
    for (const std::string& font : fonts) {
      const Learning rates = measure_font(font, prose);
      print(rates, font.substr(font.rfind('/') + 1));
      for (std::size_t i = 0; i < rates.size(); ++i) mean[i].add(rates[i], 1.0 / static_cast<double>(fonts.size()));
    }
    print(mean, "mean");
  });
}
