#include "tools/models/soft/strip_samples.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/soft/strip_network.h"
#include "host/base/task.h"
#include "host/image/gauss.h"
#include "host/image/scale.h"
#include "host/text/characters.h"
#include "tools/models/printing/printed_page.h"
#include "tools/models/printing/specimen.h"
#include "tools/models/soft/form_pages.h"
#include "tools/models/soft/jpeg_detail.h"

namespace tevk {
namespace {

/// Pixels of a scan to one of the page.
struct Scale {
  double x, y;
};

/// Amounts, dates and shares, abbreviations, and words of one letter. Nothing between most characters.
std::u16string between_characters(char16_t before, char16_t next, Random& random) {
  constexpr int kFigures = 3, kLetters = 40;  // of which one has something behind it
  constexpr std::u16string_view kBehindFigures = u"xxEEAMBKmk%%%)", kInFigures = u".....,,,,/-: ", kInWords = u".  ";
  const auto is_letter = [](char16_t code) { return code != u' ' && !ChrUIsDigit(code); };
  if (ChrUIsDigit(before) && next == u' ' && random.one_in(kFigures)) return {random.one_of(kBehindFigures)};
  if (ChrUIsDigit(before) && ChrUIsDigit(next) && random.one_in(kFigures)) return {random.one_of(kInFigures)};
  if (is_letter(before) && is_letter(next) && random.one_in(kLetters)) return {random.one_of(kInWords)};
  return {};
}

/// Some letters as languages of western Europe have them.
char16_t accented(char16_t code, Random& random) {
  constexpr int kLetters = 8;  // of which one gets an accent
  constexpr std::u16string_view kAccented[] = {u"aàáâäãåæ", u"eèéêë",  u"iìíîï", u"oòóôöõøœ", u"uùúûü", u"nñ", u"cç",
                                               u"sß",       u"AÄÅÀÁÆ", u"EÉÈ",   u"OÖØÓ",     u"UÜÚ",   u"CÇ"};
  if (!random.one_in(kLetters)) return code;
  for (const std::u16string_view letters : kAccented)
    if (letters[0] == code) return random.one_of(letters.substr(1));
  return code;
}

/// A specimen whose words have some signs that it lacks, with some paragraphs in capitals, as forms have them.
std::vector<std::u16string> text_with_signs(int words, Random& random) {
  constexpr int kWords = 60;      // of which one has a certain sign
  constexpr int kParagraphs = 5;  // of which one is in capitals
  constexpr std::u16string_view kBeforeWord[] = {u"(", u"(", u"(", u"(", u"$", u"#", u"– ", u"* ", u"+", u"= "};
  std::vector<std::u16string> paragraphs = specimen_text(words, random);
  for (std::u16string& text : paragraphs) {
    std::u16string changed;
    bool is_open = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
      if (i > 0) changed += between_characters(text[i - 1], text[i], random);
      if (i == 0 || text[i - 1] == u' ') {
        const int kind = random.between(0, kWords - 1);
        if (kind < std::ssize(kBeforeWord)) changed += kBeforeWord[kind];
        is_open |= kind < std::ssize(kBeforeWord) && kBeforeWord[kind] == u"(";
      }
      if (text[i] == u' ') {
        if (is_open) changed += u')';
        is_open = false;
        if (random.one_in(kWords)) changed += u'%';
      }
      changed += accented(text[i], random);
    }
    if (random.one_in(kParagraphs)) std::ranges::transform(changed, changed.begin(), ChrUConv2Upper);
    text = changed;
  }
  return paragraphs;
}

/// From 90 to 175 dots per inch; every other page is set narrower or wider than designed, and comes from a JPEG file.
/// One in four was copied in black and white before.
CImage coarse_scan(const CImage& page, Random& random) {
  constexpr int kGaussSize = 11, kPages = 4;
  const bool is_copy = random.one_in(kPages);
  const int size = random.between(30, 58);                                      // percent
  const int blur = is_copy ? random.between(10, 70) : random.between(20, 150);  // hundredths of a pixel
  const int paper = random.between(200, 250), black = paper - random.between(60, 200), noise = random.between(1, 7);
  const int width = random.between(0, 1) ? random.between(62, 112) : 100;
  CImage scan =
      GetImageArea(is_copy ? copy_in_black_and_white(page, random) : page, {},
                   I2COORD(page.x_size() * size * width / 10000, page.y_size() * size / 100), StretchMode::area_mean);
  scan = Gauss(scan, kGaussSize, blur / 100.0);
  for (uint8_t& pixel : scan.data())
    pixel = static_cast<uint8_t>(std::clamp(paper + pixel * (black - paper) / 255 + random.normal(noise), 0, 255));
  if (random.between(0, 1)) lose_jpeg_detail(scan, random.between(25, 90));
  return scan;
}

using PrintedLine = std::span<const PlacedLetter>;

struct ScannedPage {
  CImage image;
  Scale scale;
};

/// As inexactly placed as lines are that the engine measures on such scans, and worse where they have no small letters.
LineStrip strip_of(PrintedLine line, const ScannedPage& page, Random& random) {
  const GlyphLines& lines = line.front().lines;
  constexpr int kLines = 4;  // of which one has its top placed badly
  const double x_height = (lines.baseline - lines.mean) * page.scale.y;
  const auto error = [&] { return x_height * random.normal(60) / 1000.0; };
  const auto margin = [&] { return x_height * random.between(0, 40) / 100.0; };
  StripPlace place;
  place.left = line.front().box.left * page.scale.x - margin();
  place.right = line.back().box.right * page.scale.x + margin();
  place.mean = lines.mean * page.scale.y + (random.one_in(kLines) ? 3 : 1) * error();
  place.base = lines.baseline * page.scale.y + error();
  return {page.image, place};
}

struct Mark {
  double column;
  char16_t code;
};

/// The middles of letters and of the spaces between words.
std::vector<Mark> marks_of(PrintedLine line, const LineStrip& strip, double scale) {
  std::vector<Mark> marks;
  const auto add = [&](int left, int right, char16_t code) {
    marks.push_back({strip.column_at((left + right) / 2.0 * scale), code});
  };
  for (std::size_t i = 0; i < line.size(); ++i) {
    const I2BOX& box = line[i].box;
    if (i > 0 && line[i].word != line[i - 1].word) add(line[i - 1].box.right, box.left, u' ');
    add(box.left, box.right, line[i].text[0]);
  }
  return marks;
}

void add_columns(PrintedLine line, const ScannedPage& page, Random& random, std::vector<StripColumn>& columns) {
  constexpr double kReach = 0.8;  // columns
  constexpr int kKept = 40;       // percent of those between letters
  const LineStrip strip = strip_of(line, page, random);
  const std::vector<Mark> marks = marks_of(line, strip, page.scale.x);
  for (int x = 0; x < strip.size(); ++x) {
    const auto distance = [x](const Mark& mark) { return std::abs(mark.column - x); };
    const Mark& nearest = *std::ranges::min_element(marks, {}, distance);
    const bool is_middle = distance(nearest) <= kReach;
    if (!is_middle && random.between(0, 99) >= kKept) continue;
    columns.push_back(strip_column(strip, x, is_middle ? nearest.code : kBetweenLetters));
  }
}

void add_texts(PrintedLine line, const ScannedPage& page, Random& random, std::vector<StripText>& texts) {
  constexpr int kMostWords = 9;
  while (!line.empty()) {
    std::size_t end = 1;
    for (int words = random.between(1, kMostWords); end < line.size(); ++end)
      if (line[end].word != line[end - 1].word && --words == 0) break;
    const PrintedLine part = line.first(end);
    line = line.subspan(end);
    std::u16string text;
    for (std::size_t i = 0; i < part.size(); ++i) {
      if (i > 0 && part[i].word != part[i - 1].word) text += u' ';
      text += part[i].text;
    }
    texts.push_back(strip_text(strip_of(part, page, random), text));
  }
}

/// Calls add(line, page, random, items) for each line of some pages in each font.
template <class Item, class Add>
std::vector<Item> scan_lines(const std::vector<std::string>& fonts, int pages_of_font, uint64_t seed, const Add& add) {
  constexpr int kHeight = 1300, kWords = 300;  // enough to fill it
  constexpr int kWeakPages = 4;                // of which one is printed unevenly
  constexpr uint64_t kMostPages = 1000000;
  std::vector<std::vector<Item>> parts(fonts.size() * pages_of_font);
  run_parallel(static_cast<int>(parts.size()), [&](int job) {
    Random random(seed * kMostPages + job);
    PagePrinting printing{.font = fonts[job % fonts.size()], .height = kHeight, .em = random.between(28, 60)};
    printing.tightness = random.between(-50, 150) / 100.0 * printing.em / 36;
    printing.curly_quotes = random.between(0, 1);
    PrintedPage printed = set_page(text_with_signs(kWords, random), printing);
    if (random.one_in(kWeakPages)) weaken_letters(printed, random);
    add_rules(printed, random);
    ScannedPage page{coarse_scan(printed.image, random), {}};
    page.scale = {static_cast<double>(page.image.x_size()) / printed.image.x_size(),
                  static_cast<double>(page.image.y_size()) / printed.image.y_size()};
    const PrintedLine letters = printed.letters;
    for (std::size_t first = 0, i = 1; i <= letters.size(); ++i) {
      if (i < letters.size() && letters[i].lines.baseline == letters[first].lines.baseline) continue;
      add(letters.subspan(first, i - first), page, random, parts[job]);
      first = i;
    }
  });
  std::vector<Item> items;
  for (auto& part : parts) {
    std::ranges::move(part, std::back_inserter(items));
    part = {};
  }
  return items;
}

}  // namespace

StripColumn strip_column(const LineStrip& strip, int column, char16_t code) {
  StripColumn lesson{.ink = {}, .code = code};
  std::ranges::copy(strip.around(column), lesson.ink.begin());
  return lesson;
}

StripText strip_text(const LineStrip& strip, std::u16string_view text) {
  return {strip.size(), {strip.ink().begin(), strip.ink().end()}, std::u16string(text)};
}

std::vector<StripColumn> strip_columns(const std::vector<std::string>& fonts, int pages_of_font, uint64_t seed) {
  return scan_lines<StripColumn>(fonts, pages_of_font, seed, add_columns);
}

std::vector<StripText> strip_texts(const std::vector<std::string>& fonts, int pages_of_font, uint64_t seed) {
  return scan_lines<StripText>(fonts, pages_of_font, seed, add_texts);
}

}  // namespace tevk
