/*
 * Cuts letters with known text out of poorly scanned pages of made-up words. Each page is set,
 * scanned and split into connected parts of ink. These parts are then compared with the boxes
 * where letters were printed: ink that belongs to one letter alone is kept under its character,
 * and a part that covers several letters is kept under 0.
 */
#include "tools/models/printing/scanned_letters.h"

#include <algorithm>

#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"
#include "tools/models/printing/specimen.h"

namespace tevk {
namespace {

constexpr int kSpread = 2;  // pixels that ink may reach beyond a letter's outline

bool meet(const tagRECT& a, const tagRECT& b) {
  return a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top;
}

// The box grows by the spread on each side: one from 10 to 30 still holds a part from 8 to 32, but
// not one from 7.
bool nearly_holds(const tagRECT& box, const tagRECT& part) {
  return part.left >= box.left - kSpread && part.right <= box.right + kSpread && part.top >= box.top - kSpread &&
         part.bottom <= box.bottom + kSpread;
}

/// The ink of a letter, when it hangs together with none outside.
std::optional<tagRECT> separate_ink(const tagRECT& letter, const std::vector<InkPart>& parts) {
  constexpr int kSpeck = 4;  // pixels; fewer are dirt
  std::optional<tagRECT> ink;
  for (const auto& [box, pixels] : parts) {
    if (pixels < kSpeck || !meet(box, letter)) continue;
    // Ink that reaches further out hangs together with a neighbour, which spoils the whole letter.
    // Parts that stay inside are joined, as the dot and the stem of an i are.
    if (!nearly_holds(letter, box)) return {};
    if (!ink) ink = box;
    ink = {std::min(ink->left, box.left), std::min(ink->top, box.top), std::max(ink->right, box.right),
           std::max(ink->bottom, box.bottom)};
  }
  // A letter printed 20 pixels high must keep at least 14, and likewise in width.
  const bool is_letter =
      ink && is_mostly_there(ink->width(), letter.width()) && is_mostly_there(ink->height(), letter.height());
  return is_letter ? ink : std::nullopt;
}

void add_separate_letters(const PrintedPage& page, const std::vector<InkPart>& parts,
                          std::vector<ScannedLetter>& letters) {
  for (const PlacedLetter& letter : page.letters) {
    // Ligatures have two letters of text, but a `ScannedLetter` holds one character.
    if (letter.text.size() != 1) continue;
    const auto ink = separate_ink(to_rect(letter.box), parts);
    if (!ink) continue;
    // Rows of the page become rows of the cut-out image: a baseline at 120 with ink from 100 gives
    // 20.
    const auto from_top = [&](int row) { return static_cast<int16_t>(row - ink->top); };
    const auto& [baseline, mean, ascender, descender] = letter.lines;
    letters.push_back({letter.text[0],
                       {GetImageArea(page.image, *ink),
                        {from_top(baseline), from_top(mean), from_top(ascender), from_top(descender)}}});
  }
}

void add_touching_letters(const PrintedPage& page, const std::vector<InkPart>& parts,
                          std::vector<ScannedLetter>& letters) {
  constexpr int kLowest = 8;  // pixels
  constexpr int kWidest = 3;  // times the height
  for (const auto& [box, pixels] : parts) {
    if (box.height() < kLowest || box.width() > kWidest * box.height()) continue;
    // A part that holds just one letter is left to `add_separate_letters`.
    const auto count = std::ranges::count_if(
        page.letters, [&box = box](const PlacedLetter& letter) { return nearly_holds(box, to_rect(letter.box)); });
    if (count > 1) letters.push_back({0, {GetImageArea(page.image, box), {}}});
  }
}

}  // namespace

std::vector<ScannedLetter> scanned_letters(const std::string& font, int pages, PoorScans kinds, uint64_t seed,
                                           std::u16string_view characters) {
  constexpr int kHeight = 1300, kWords = 400;  // enough to fill it
  constexpr uint64_t kMostPages = 64;
  std::vector<ScannedLetter> letters;
  for (int i = 0; i < pages; ++i) {
    // Each page has its own sequence of random numbers, repeatable from the seed. Up to 64 pages,
    // neighbouring seeds share none: seed 2 begins at 128, right after the last page of seed 1.
    Random random(seed * kMostPages + i);
    const PagePrinting printing{.font = font, .height = kHeight, .em = random.between(29, 52)};
    const PrintedPage page = scan_poorly(set_page(specimen_text(kWords, random, characters), printing), kinds, random);
    const std::vector<InkPart> parts = find_ink_parts(page.image);
    add_separate_letters(page, parts, letters);
    add_touching_letters(page, parts, letters);
  }
  return letters;
}

}  // namespace tevk
