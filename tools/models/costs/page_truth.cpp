/*
 * Answers what was printed at a place, from the list of letters that the printing left behind.
 * Cells are matched by the area they cover, words by the middles of letters, and readings are
 * compared with quotation marks made alike.
 */
#include "tools/models/costs/page_truth.h"

#include <algorithm>

#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr double kMostOfALetter = 0.6;  // of its box

int64_t common_area(const I2BOX& a, const I2BOX& b) {
  const int width = std::min(a.right, b.right) - std::max(a.left, b.left);
  const int height = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  return width > 0 && height > 0 ? int64_t{width} * height : 0;
}

/// The box without the pixels at its sides, which light print leaves white: of a full stop they are the most.
I2BOX core_of(const I2BOX& box) {
  // A side of two pixels or less stays whole, as nothing would be left of it.
  const int x = box.width() > 2, y = box.height() > 2;
  return {box.left + x, box.top + y, box.right - x, box.bottom - y};
}

char16_t plain(char16_t unit) {
  constexpr std::u16string_view kDouble = u"“”„", kSingle = u"‘’‚`´";
  if (kDouble.find(unit) != kDouble.npos) return u'"';
  return kSingle.find(unit) != kSingle.npos ? u'\'' : unit;
}

}  // namespace

CoveredLetters PageTruth::covered_by(const I2BOX& box) const {
  CoveredLetters covered;
  for (const PlacedLetter& letter : letters_) {
    const I2BOX core = core_of(letter.box);
    const int64_t area = int64_t{core.width()} * core.height();
    // A core of 10 by 20 pixels needs 120 of its 200 in the box. As this is more than half, two
    // boxes that don't overlap can't both claim a letter.
    if (static_cast<double>(common_area(core, box)) < kMostOfALetter * static_cast<double>(area)) continue;
    // Set by the first letter and cleared by the second; it stays null from then on because the
    // count only grows.
    covered.letter = ++covered.count == 1 ? &letter : nullptr;
  }
  return covered;
}

std::u16string PageTruth::text_in(const I2BOX& box) const {
  std::u16string text;
  // The text comes in the order of the list, not by position.
  for (const PlacedLetter& letter : letters_)
    if (box.contains(letter.box.centre())) text += letter.text;
  return text;
}

bool is_raised_figure(const PlacedLetter& letter) {
  // Rows count downwards: with the baseline at 100 and the mean line at 60, a figure that ends
  // above row 80 is raised.
  const int middle = (letter.lines.baseline + letter.lines.mean) / 2;
  return ChrUIsDigit(letter.text[0]) && letter.box.bottom < middle;
}

bool is_right_reading(std::u16string_view reading, std::u16string_view printed) {
  return std::ranges::equal(reading, printed, {}, plain, plain);
}

}  // namespace tevk
