#include "tools/models/fwx/cell_samples.h"

#include <algorithm>
#include <cmath>

#include "host/base/task.h"
#include "tools/models/numbers/exponential.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/text_fonts.h"

namespace tevk {
namespace {

Printing random_printing(const CellPrinting& style, Random& random) {
  constexpr int kSteps = 1 << 16;
  const double doublings = style.em_doublings * random.between(0, kSteps) / kSteps;
  Printing printing;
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
    for (int x = 0; x < bitmap.width; ++x) to[x] = from[x / 8] >> (7 - x % 8) & 1;
  }
  return bitmap;
}

/// How large a character is in a font, in parts of the em.
struct LetterSize {
  /// Light print loses its thin strokes: what is left of a letter may be a mere speck, which would teach nonsense.
  bool is_whole(const FWX_BITMAP& bitmap, int em) const {
    constexpr double kLeastPart = 0.75;
    const double pixels = kLeastPart * em / 64;
    return bitmap.width + 1 >= width * pixels && bitmap.height + 1 >= height * pixels;
  }

  double width = 0;
  double height = 0;
};

LetterSize size_of(char32_t character, PrintFont& font, Random& random) {
  constexpr int kEm = 100;
  const auto letter = font.print(character, {.em = kEm * 64}, random);
  if (!letter) return {};
  return {static_cast<double>(letter->image.x_size()) / kEm, static_cast<double>(letter->image.y_size()) / kEm};
}

int print_count(const CellCharacter& known, double prints) {
  return std::max(1, static_cast<int>(std::lround(prints * std::pow(known.per_thousand / 5, 0.6))));
}

}  // namespace

std::vector<CellSample> print_cells(const std::vector<CellCharacter>& characters, const CellPrinting& style) {
  const std::vector<std::string> fonts = text_fonts();
  std::vector<std::vector<CellSample>> samples_of_font(fonts.size());
  run_parallel(static_cast<int>(fonts.size()), [&](int i) {
    PrintFont font(fonts[i]);
    for (const CellCharacter& known : characters) {
      Random random((style.seed * fonts.size() + i) * kFwxCodes + known.code);
      const LetterSize size = size_of(known.character, font, random);
      for (int n = print_count(known, style.prints); n > 0; --n) {
        const Printing printing = random_printing(style, random);
        auto letter = font.print(known.character, printing, random);
        if (!letter) continue;
        const FWX_BITMAP bitmap = bitmap_of(letter->image);
        if (!size.is_whole(bitmap, printing.em)) continue;
        const auto cell = fwx_cell_template_prepare(bitmap);
        if (!cell) continue;
        samples_of_font[i].push_back({cell->bits, known.character_class, cell->size_class(), bitmap.height});
      }
    }
  });
  std::vector<CellSample> samples;
  for (const auto& part : samples_of_font) samples.insert(samples.end(), part.begin(), part.end());
  return samples;
}

}  // namespace tevk
