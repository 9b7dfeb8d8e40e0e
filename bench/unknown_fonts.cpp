// Prints pages of a text in fonts that no data was learnt from, and tells how many words of their upper and lower
// halves are read, with and without learning from the page: unknown_fonts TEXT [FONT...]
#include <cstdio>
#include <exception>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "engine/face/exports.h"
#include "engine/params/recog.h"
#include "host/page/page.h"
#include "host/text/utf8.h"
#include "tools/models/language/prose.h"
#include "tools/models/printing/printed_page.h"

namespace {

using namespace tevk;

constexpr const char* kFonts[] = {
    "/usr/share/fonts/opentype/sortsmill/GoudyBookletter1911.otf",
    "/usr/share/fonts/opentype/didot/GFSDidot.otf",
    "/usr/share/fonts/opentype/urw-base35/Z003-MediumItalic.otf",
    "/usr/share/fonts/opentype/arapey/Arapey-Regular.otf",
    "/usr/share/fonts/truetype/adf/AccanthisADFStd-Regular.otf",
    "/usr/share/fonts/truetype/adf/BaskervaldADFStd.otf",
    "/usr/share/fonts/truetype/adf/GilliusADF-Regular.otf",
    "/usr/share/fonts/opentype/b612/B612-Regular.otf",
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

std::vector<std::u16string> read(const CImage& image, const std::vector<Word>& words) {
  CPage page;
  page.load(image);
  CLetterCont letters;
  if (LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr) == 0)
    VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr);
  std::vector<std::u16string> texts(words.size());
  for (const LETTER& letter : letters.GetText()) {
    if (letter.code == kSpaceCode) continue;
    for (std::size_t i = 0; i < words.size(); ++i)
      if (words[i].box.contains(letter.box().centre())) texts[i] += letter.code;
  }
  return texts;
}

/// Words that were read right, in percent, of both halves.
struct Halves {
  double upper = 0;
  double lower = 0;
};

Halves measure(const PrintedPage& printed) {
  const std::vector<Word> words = words_of(printed);
  const std::vector<std::u16string> texts = read(printed.image, words);
  const std::size_t middle = words.size() / 2;
  const auto share = [&](std::size_t from, std::size_t to) {
    int right = 0;
    for (std::size_t i = from; i < to; ++i) right += texts[i] == words[i].text;
    return 100.0 * right / static_cast<double>(to - from);
  };
  return {share(0, middle), share(middle, words.size())};
}

void measure_font(const std::string& font, const Prose& prose) {
  Halves sums[2];
  for (int i = 0; i < kPagesOfFont; ++i) {
    Random random(i);
    const std::size_t start = prose.size() * (i + 1) / (kPagesOfFont + 1);
    const PrintedPage page = print_page(std::span(prose).subspan(start), {.font = font, .em = 44}, random);
    for (const bool learns : {false, true}) {
      amm_debug_control = learns;
      const Halves halves = measure(page);
      sums[learns].upper += halves.upper / kPagesOfFont;
      sums[learns].lower += halves.lower / kPagesOfFont;
    }
  }
  std::printf("%5.1f %5.1f  without learning %5.1f %5.1f  %s\n", sums[1].upper, sums[1].lower, sums[0].upper,
              sums[0].lower, font.substr(font.rfind('/') + 1).c_str());
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::fputs("usage: unknown_fonts TEXT [FONT...]\n", stderr);
    return 2;
  }
  try {
    std::ifstream file(arguments[1], std::ios::binary);
    const Prose prose = find_prose(utf16_from_utf8(std::string(std::istreambuf_iterator<char>(file), {})));
    std::vector<std::string> fonts(arguments + 2, arguments + count);
    if (fonts.empty()) fonts.assign(std::begin(kFonts), std::end(kFonts));
    for (const std::string& font : fonts) measure_font(font, prose);
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "unknown_fonts: %s\n", failure.what());
    return 1;
  }
}
