/*
 * Spoils clean printed pages in the way of forms, typewriters and copiers. Rules and weak letters
 * are put straight into the page's image, at the places that its letters give in page pixels; the
 * black and white copy is a new and mostly smaller image, which those places no longer fit. Ink is
 * high and paper is 0 throughout.
 */
#include "tools/models/soft/form_pages.h"

#include <algorithm>
#include <span>

#include "host/image/gauss.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

constexpr uint8_t kInk = 255;

// The box may reach beyond the page, as the rules often do; its right and bottom edges are not
// filled themselves.
void fill(CImage& page, const tagRECT& box) {
  const tagRECT area = page.clip(box);
  for (int y = area.top; y < area.bottom; ++y) std::fill(page.row(y) + area.left, page.row(y) + area.right, kInk);
}

void add_rules_to(std::span<const PlacedLetter> line, CImage& image, Random& random) {
  constexpr int kLines = 4;    // of which one has a rule below, and one of the others has it above
  constexpr int kSpaces = 32;  // of which one has an upright rule
  const GlyphLines& lines = line.front().lines;
  // The height is that of small letters, and all other sizes follow from it: at 30 pixels a rule
  // is 1 to 6 thick.
  const int height = lines.baseline - lines.mean, thickness = 1 + random.between(0, height / 6);
  const int last = static_cast<int>(line.size()) - 1, from = random.between(0, last), to = random.between(from, last);
  const int left = line[from].box.left - random.between(0, height);
  const int right = line[to].box.right + random.between(0, 3 * height);
  const bool is_below = random.one_in(kLines);
  // The second draw happens only if the first fails, so 4 of 16 lines get a rule below, 3 above
  // and 9 none.
  if (is_below || random.one_in(kLines)) {
    // Rows count downwards. With a height of 30, the rule starts 1 to 18 pixels below the
    // baseline, or 6 to 18 above the ascender.
    const int top = is_below ? lines.baseline + height * random.between(5, 60) / 100
                             : lines.ascender - height * random.between(20, 60) / 100;
    fill(image, {left, top, right, top + thickness});
  }
  // Starts behind the first chosen letter, so that there is one before it. Upright rules stand
  // only between words, and also come where no level rule was drawn.
  for (int i = from + 1; i <= to; ++i) {
    if (line[i].word == line[i - 1].word || !random.one_in(kSpaces)) continue;
    const int middle = (line[i - 1].box.right + line[i].box.left) / 2;
    fill(image, {middle, lines.ascender - height, middle + thickness, lines.descender + height / 2});
  }
}

}  // namespace

void add_rules(PrintedPage& page, Random& random) {
  const std::span<const PlacedLetter> letters = page.letters;
  // Letters of a line must follow each other. Baselines 40, 40, 40, 90, 90 give a line of three
  // and one of two; the step to i == size() closes the last line, and a page without letters has
  // no steps.
  for (std::size_t first = 0, i = 1; i <= letters.size(); ++i) {
    if (i < letters.size() && letters[i].lines.baseline == letters[first].lines.baseline) continue;
    add_rules_to(letters.subspan(first, i - first), page.image, random);
    first = i;
  }
}

void weaken_letters(PrintedPage& page, Random& random) {
  constexpr int kLetters = 4;  // of which one is weak
  for (const PlacedLetter& letter : page.letters) {
    if (!random.one_in(kLetters)) continue;
    const int strength = random.between(35, 90);  // percent
    // Nothing is clipped here, so boxes must lie within the image. Scaling towards 0 leaves paper
    // as it is, while full ink at 35 percent becomes 89.
    for (int y = letter.box.top; y < letter.box.bottom; ++y)
      for (int x = letter.box.left; x < letter.box.right; ++x)
        page.image.row(y)[x] = static_cast<uint8_t>(page.image.row(y)[x] * strength / 100);
  }
}

CImage copy_in_black_and_white(const CImage& page, Random& random) {
  constexpr int kGaussSize = 7;
  const int percent = random.between(60, 100), threshold = random.between(70, 160), noise = random.between(5, 35);
  CImage copy = GetImageArea(page, {}, I2COORD(page.x_size() * percent / 100, page.y_size() * percent / 100),
                             StretchMode::area_mean);
  copy = Gauss(copy, kGaussSize, random.between(30, 90) / 100.0);
  // The sum is an int, so noise can't wrap around before the comparison. Grey edges lie closest to
  // the threshold and flip most easily: 120 with noise of -25 is paper at a threshold of 100.
  for (uint8_t& pixel : copy.data()) pixel = pixel + random.normal(noise) > threshold ? kInk : 0;
  return copy;
}

}  // namespace tevk
