/*
 * Prints or scans characters in many fonts and turns them into labelled cells for the learners.
 * Each font first yields a clean print of a character, which gives its class and tells later
 * whether a damaged print still has most of it. Random prints then pass through a bitmap to a
 * sample; whatever can't be prepared is skipped. Cells with no proper letter are made from pairs
 * and from cut letters. Fonts run in parallel, but seeds depend on the style, font and character
 * and results are joined in font order, so timing doesn't matter.
 */
#include "tools/models/fwx/cell_samples.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>
#include <optional>

#include "host/base/task.h"
#include "tools/models/numbers/exponential.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/scanned_letters.h"
#include "tools/models/printing/text_fonts.h"

namespace tevk {
namespace {

// Alphabets start at the exclamation mark, so no character has this code. It also serves as the
// character in seeds that belong to a whole font.
constexpr uint16_t kNoLetter = 2;  // class of cells that hold none

Printing random_printing(const CellPrinting& style, Random& random) {
  constexpr int kSteps = 1 << 16;
  const double doublings = style.em_doublings * random.between(0, kSteps) / kSteps;
  Printing printing;
  // Sizes are spread evenly over doublings, not pixels: with 18 pixels and one doubling, the
  // middle draw gives 25, not 27. Small sizes are thus as well covered as large ones.
  printing.em = static_cast<int>(style.least_em * exponential(doublings * std::numbers::ln2));
  printing.x_shift = random.between(0, 63);
  printing.y_shift = random.between(0, 63);
  printing.width = random.between(205, 287);
  printing.slant = random.between(-8, 8);
  printing.blur = random.between(20, style.most_blur);
  printing.noise = random.between(0, style.most_noise);
  printing.threshold = random.between(style.least_threshold, style.most_threshold);
  printing.smallest_part = 5;
  return printing;
}

FWX_BITMAP bitmap_of(CImage& image) {
  FWX_BITMAP bitmap(image.x_size(), image.y_size());
  for (int y = 0; y < bitmap.height; ++y) {
    const uint8_t* from = image.row(y);
    uint8_t* to = bitmap.row(y);
    // The top bit is the leftmost pixel: x = 10 is in byte 1, shifted by 5.
    for (int x = 0; x < bitmap.width; ++x) to[x] = from[x / 8] >> (7 - x % 8) & 1;
  }
  return bitmap;
}

/// Without serif, flag or tail: no row is wider than the one in the middle.
bool is_plain_stroke(const FWX_BITMAP& bitmap) {
  const auto width_of_row = [&](int y) {
    const uint8_t* row = bitmap.row(y);
    const uint8_t* end = row + bitmap.width;
    const uint8_t* first = std::find(row, end, 1);
    while (end != first && end[-1] == 0) --end;
    // Gaps between the first and last ink count as width; an empty row has none.
    return end - first;
  };
  const std::ptrdiff_t stem = width_of_row(bitmap.height / 2);
  // One pixel more than the stem is let through: beside a stem of 10, a row of 11 passes and one
  // of 12 doesn't.
  for (int y = 0; y < bitmap.height; ++y)
    if (width_of_row(y) > stem + 1) return false;
  return true;
}

/// What a character looks like in a font when nothing is lost.
struct CleanLetter {
  bool is_mostly_in(const FWX_BITMAP& bitmap, int em) const {
    // The em is in 64ths of a pixel: at 2048 a letter half an em wide should have 16 pixels.
    const double pixels = em / 64.0;
    return is_mostly_there(bitmap.width, width * pixels) && is_mostly_there(bitmap.height, height * pixels);
  }

  double width = 0;  // in parts of the em
  double height = 0;
  uint16_t character_class = 0;
};

CleanLetter clean_letter(const CellCharacter& known, PrintFont& font, Random& random) {
  constexpr int kEm = 100;
  auto letter = font.print(known.character, {.em = kEm * 64}, random);
  if (!letter) return {};
  const FWX_BITMAP bitmap = bitmap_of(letter->image);
  const bool may_be_stroke = known.character == U'l' || known.character == U'I' || known.character == U'ι';
  return {static_cast<double>(bitmap.width) / kEm, static_cast<double>(bitmap.height) / kEm,
          may_be_stroke && is_plain_stroke(bitmap) ? kPlainStroke : known.character_class};
}

// Grows more slowly than the frequency, so that rare characters aren't drowned. With prints = 10,
// a share of 5 gives 10 prints, 9 gives 14, and 0.03 gives 0.46, which is raised to 1.
int print_count(const CellCharacter& known, double prints) {
  return std::max(1, static_cast<int>(std::lround(prints * std::pow(known.per_thousand / 5, 0.6))));
}

// Empty if the bitmap can't be prepared or, for networks, has no features. The height kept is the
// bitmap's own.
std::optional<CellSample> sample_of(const FWX_BITMAP& bitmap, uint16_t character_class, const CellPrinting& style) {
  const auto cell = fwx_cell_template_prepare(bitmap);
  if (!cell) return {};
  CellSample sample{cell->bits, character_class, cell->size_class(), bitmap.height};
  if (style.for_networks) {
    const auto features = fwx_features(bitmap);
    if (!features) return {};
    sample.features = *features;
  }
  return sample;
}

/// All that are in one code page.
std::u16string text_of(const std::vector<CellCharacter>& characters) {
  std::u16string text;
  for (const CellCharacter& known : characters) text += static_cast<char16_t>(known.character);
  return text;
}

std::vector<std::string> fonts_for(const std::vector<CellCharacter>& characters) {
  // π or ж shows that the page needs fonts with other scripts. A list of marks alone has neither
  // and gets the text fonts.
  const bool is_latin = text_of(characters).find_first_of(u"πж") == std::u16string::npos;
  return is_latin ? text_fonts() : fonts_of_all_scripts();
}

/// Calls print(font, number of the font, samples) for each font and puts the samples one after another.
template <class Print>
std::vector<CellSample> print_in_fonts(const std::vector<std::string>& fonts, const Print& print) {
  // Each font fills a place of its own, so tasks need no lock and the vector must not grow
  // meanwhile.
  std::vector<std::vector<CellSample>> samples_of_font(fonts.size());
  run_parallel(static_cast<int>(fonts.size()), [&](int i) {
    PrintFont font(fonts[i]);
    print(font, i, samples_of_font[i]);
  });
  std::vector<CellSample> samples;
  for (const auto& part : samples_of_font) samples.insert(samples.end(), part.begin(), part.end());
  return samples;
}

// Works like digits of a number: different styles, fonts and characters can't meet in one seed
// while fonts stay below 1000 and characters below kFwxCodes. In print_cells, a new character thus
// leaves the prints of the others alone.
uint64_t seed_of(const CellPrinting& style, int font, int character) {
  constexpr uint64_t kMostFonts = 1000;
  return (style.seed * kMostFonts + font) * kFwxCodes + character;
}

// Cells without a letter

/// Frequent letters more often.
char32_t random_letter(Random& random) {
  // Built once, even when several fonts ask at the same time. Each character stands in it as often
  // as its share rounded up: a figure three times.
  static const std::u32string letters = [] {
    std::u32string all;
    const CellAlphabet english(CodePage::kWindows1252, u"");
    for (const CellCharacter& known : english.characters()) {
      if (known.character < 128 && std::isalnum(static_cast<int>(known.character)))
        all.append(static_cast<std::size_t>(std::ceil(known.per_thousand)), known.character);
    }
    return all;
  }();
  return random.one_of(letters);
}

void copy_into(const FWX_BITMAP& from, int left, int top, FWX_BITMAP& to) {
  // Nothing is clipped, so the target must have room.
  for (int y = 0; y < from.height; ++y) std::copy_n(from.row(y), from.width, to.row(top + y) + left);
}

/// On one base line.
FWX_BITMAP side_by_side(PrintedLetter& left, PrintedLetter& right, int gap) {
  const FWX_BITMAP first = bitmap_of(left.image), second = bitmap_of(right.image);
  // The letter with the higher base line starts further down: with base lines at 20 and 26, the
  // first starts at row 6 and the second at 0.
  const int base = std::max(left.lines.baseline, right.lines.baseline);
  const int first_top = base - left.lines.baseline, second_top = base - right.lines.baseline;
  FWX_BITMAP pair(first.width + gap + second.width, std::max(first_top + first.height, second_top + second.height));
  copy_into(first, 0, first_top, pair);
  copy_into(second, first.width + gap, second_top, pair);
  return fwx_bitmap_crop(pair);
}

/// The left or right part of a letter that looks like no other when it's cut; else nothing.
FWX_BITMAP cut_letter(char32_t character, PrintedLetter& letter, Random& random) {
  constexpr std::u32string_view kCuttable = U"mwdbhpqgnukHMNWBDRKUOQGAXaeo";
  if (kCuttable.find(character) == kCuttable.npos) return {};
  FWX_BITMAP bitmap = bitmap_of(letter.image);
  // Between 30 and 70% of the width, so that a good part goes: at 45, a letter 20 pixels wide is
  // cut at column 9.
  const int cut = bitmap.width * random.between(30, 70) / 100;
  const bool keeps_left = random.between(0, 1) == 0;
  for (int y = 0; y < bitmap.height; ++y) {
    uint8_t* row = bitmap.row(y);
    keeps_left ? std::fill(row + cut, row + bitmap.width, 0) : std::fill(row, row + cut, 0);
  }
  return fwx_bitmap_crop(bitmap);
}

FWX_BITMAP print_wrong_cell(PrintFont& font, bool is_pair, const CellPrinting& style, Random& random) {
  const Printing printing = random_printing(style, random);
  const char32_t character = random_letter(random);
  auto letter = font.print(character, printing, random);
  if (!letter) return {};
  if (!is_pair) return cut_letter(character, *letter, random);
  auto next = font.print(random_letter(random), printing, random);
  // Up to a tenth of the em, in pixels: 2048 * 10 / 6400 gives 3. Both letters share one printing,
  // so they match in size and blur.
  return next ? side_by_side(*letter, *next, printing.em * random.between(0, 10) / 6400) : FWX_BITMAP();
}

}  // namespace

std::vector<CellSample> print_cells(const std::vector<CellCharacter>& characters, const CellPrinting& style) {
  return print_in_fonts(fonts_for(characters), [&](PrintFont& font, int number, std::vector<CellSample>& samples) {
    for (const CellCharacter& known : characters) {
      Random random(seed_of(style, number, known.code));
      const CleanLetter clean = clean_letter(known, font, random);
      for (int n = print_count(known, style.prints); n > 0; --n) {
        const Printing printing = random_printing(style, random);
        auto letter = font.print(known.character, printing, random);
        if (!letter) continue;
        const FWX_BITMAP bitmap = bitmap_of(letter->image);
        // A print that lost much of its width or height would teach a wrong shape.
        if (!clean.is_mostly_in(bitmap, printing.em)) continue;
        if (const auto sample = sample_of(bitmap, clean.character_class, style)) samples.push_back(*sample);
      }
    }
  });
}

std::vector<CellSample> scan_cells(const std::vector<CellCharacter>& characters, int pages, const CellPrinting& style) {
  const std::vector<std::string> fonts = fonts_for(characters);
  return print_in_fonts(fonts, [&](PrintFont& font, int number, std::vector<CellSample>& samples) {
    Random random(seed_of(style, number, kNoLetter));
    std::map<char32_t, uint16_t> classes;
    for (const CellCharacter& known : characters)
      classes[known.character] = clean_letter(known, font, random).character_class;
    // Scanned pieces with character 0 become cells without a letter for networks. For templates
    // they aren't in the map and are skipped below.
    if (style.for_networks) classes[0] = kNoLetter;
    for (ScannedLetter& letter :
         scanned_letters(fonts[number], pages, PoorScans::all, random.next(), text_of(characters))) {
      const auto known = classes.find(letter.character);
      if (known == classes.end()) continue;
      if (const auto sample = sample_of(bitmap_of(letter.print.image), known->second, style))
        samples.push_back(*sample);
    }
  });
}

std::vector<CellSample> print_wrong_cells(int count, const CellPrinting& style) {
  return print_in_fonts(text_fonts(), [&](PrintFont& font, int number, std::vector<CellSample>& samples) {
    Random random(seed_of(style, number, kNoLetter));
    for (int i = 0; i < count; ++i) {
      // Two of three are pairs: 134 of 200. Letters that can't be cut give an empty bitmap, which
      // is skipped, so fewer than count samples may come out of a font.
      const FWX_BITMAP bitmap = print_wrong_cell(font, i % 3 != 2, style, random);
      if (bitmap.height < 3 || bitmap.width < 2) continue;
      if (const auto sample = sample_of(bitmap, kNoLetter, style)) samples.push_back(*sample);
    }
  });
}

}  // namespace tevk
