/*
 * Measures how dark the letters of one character in one font are and derives from it what counts
 * as bold. A first pass over the ring corrects the density of touching letters and finds the usual
 * size; a second counts ink per row and density of letters near that size. From these counts come
 * the row limit, the density cut and the weight, which the caller then asks about single letters.
 * The result keeps pointers to the ring and the font, so both must outlive it.
 */
#include "engine/fcon/bold/character_ink.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/shapes/letter_shapes.h"
#include "engine/sisits/shape_measures.h"
#include "host/image/shapes/contour.h"

namespace tevk {
namespace {

// Rounded to the nearest whole number: 25 pixels in 10 rows give (50 + 10) / 20 = 3, 24 pixels
// give 2. A letter without height gives 0.
int ink_per_row(const FCON_LETTER& letter) {
  return letter.height > 0 ? (2 * letter.black_pixels + letter.height) / (2 * letter.height) : 0;
}

/// The last of the values that fewest letters have.
int last_rarest(const HISTOGRAM& letters, int first, int last) {
  int rarest = first;
  for (int i = first; i <= last; ++i)
    if (letters.count(i) <= letters.count(rarest)) rarest = i;
  return rarest;
}

// Boxes must overlap by at least two columns, as one shared column is tolerated. A box from 10
// with width 8 touches a next one at 16 (18 > 17), but not one at 17. Neighbours across a word
// boundary don't count.
bool touches_neighbour(std::span<const FCON_LETTER> letters, int index) {
  const FCON_LETTER& letter = letters[index];
  const bool has_next = !letter.status.has(LetterStatus::word_end) && index + 1 < static_cast<int>(letters.size());
  if (has_next && letter.left + letter.width > letters[index + 1].left + 1) return true;
  if (letter.status.has(LetterStatus::word_start) || index == 0) return false;
  const FCON_LETTER& previous = letters[index - 1];
  return letter.left < previous.left + previous.width - 1;
}

/// Of the outlines that cross the middle of the box: what reaches into it from neighbours is left out.
int contour_ink_density(const FCON_LETTER& letter, const CImage& image) {
  const CONTOUR_TREE tree = trace_contours(letter_pixels(letter, image), {0, 0, letter.width, letter.height});
  const int middle = letter.width / 2;
  int ink = 0;
  for (const CONTOUR& contour : tree.contours) {
    // A hole goes with the outline around it: judged by its own box, a hole beside the middle
    // would stay unsubtracted although its outline was counted.
    const I2BOX& outer = contour.is_hole ? tree.contours[contour.enclosing].box : contour.box;
    if (outer.left <= middle && middle < outer.right) ink += contour.is_hole ? -contour.area : contour.area;
  }
  return percent_of(ink, letter.width * letter.height);
}

/// From which density on a character is bold when its letters don't tell.
int usual_limit(uint16_t code) {
  switch (code) {
    case 'a':
      return 62;
    case 'e':
    case 'm':
    case 'n':
      return 60;
    default:
      return 55;
  }
}

/// By what the densities of all its letters tell.
FontWeight weight_of(const CharacterInk& character, uint16_t code) {
  const DENSITY_CUT& cut = character.cut;
  if (cut.separates) {
    const bool is_dark_capital_i = cut.low > 60 && code == 'I';
    // Two groups that are both light are still regular, and so are capital I's whose lightest is
    // already above 60 percent.
    return cut.high < 45 || is_dark_capital_i ? FontWeight::regular : FontWeight::mixed;
  }
  if (cut.high == cut.low) {
    const int limit = character.font->slant >= kSlanted ? 55 : usual_limit(code);
    return cut.high >= limit ? FontWeight::bold : FontWeight::regular;
  }
  if (cut.high < 55) return FontWeight::regular;
  if (cut.low > usual_limit(code)) return FontWeight::bold;
  // Here the densities range across the limit without a separating cut. A gap of 5 or more can
  // still occur, for instance when too few letters lie below it, and then the letters are judged
  // one by one.
  return cut.position <= 55 || cut.gap < 5 ? FontWeight::regular : FontWeight::mixed;
}

}  // namespace

// Both peaks are found by climbing from the ends, over equal counts too. With 4 letters at 3, 6 at
// 4 and 5 at 7, the peaks are 4 and 7, the first gap is at 5, and letters with more than 5 are
// bold. `limit` stays empty when no clear split is found.
InkOfRows::InkOfRows(const HISTOGRAM& letters, const BOLD_LENGTHS& px) : first_peak(0), last_peak(letters.highest()) {
  while (first_peak < letters.highest() && letters.count(first_peak) <= letters.count(first_peak + 1)) ++first_peak;
  while (last_peak > 0 && letters.count(last_peak) <= letters.count(last_peak - 1)) --last_peak;
  const int samples = letters.total_count();
  int gap = first_peak;
  while (gap <= last_peak && letters.count(gap) > 0) ++gap;
  if (gap < last_peak) {
    const int below_gap = letters.range_count(0, gap - 1);
    // Three letters below the gap are enough however many samples there are; with fewer than 15
    // samples, fewer will do.
    if (below_gap > std::min(samples / 5, 2)) {
      limit = gap;
      tolerance = {px.px4, px.px3};
      return;
    }
    // A few letters below the others are faint or broken: the next peak is that of regular ones.
    int peak = gap;
    while (letters.count(peak) <= letters.count(peak + 1) && peak < last_peak) ++peak;
    if (peak < last_peak && letters.range_count(0, peak) > samples / 5) {
      limit = last_rarest(letters, peak, last_peak);
      tolerance = {px.px4, px.px4};
    }
    return;
  }
  const int rarest = last_rarest(letters, first_peak, last_peak);
  if (first_peak < rarest && rarest < last_peak && letters.count(rarest) <= 5 &&
      letters.range_count(first_peak - 1, last_peak + 1) > samples * 3 / 4) {
    // One less than the rarest value, so that letters at the valley itself count as bold: with
    // peaks at 4 and 6 and the valley at 5, the limit is 4.
    limit = rarest - 1;
    tolerance = {px.px6, px.px4};
  }
}

std::optional<bool> CharacterInk::is_bold_by_rows(const FCON_LETTER& letter, const BOLD_LENGTHS& px) const {
  const InkSize difference = this->difference(letter);
  if (is_one_of(letter.code, "ilI") && rows.first_peak == rows.last_peak) {
    // These characters are little more than a stem, so ink per row is about the stroke width. At a
    // usual height of 40, a peak of 8 makes every letter regular, while at 9 those of about the
    // usual size are bold.
    if (5 * rows.first_peak <= usual.height) return false;
    if (difference.is_within(px.px4, px.px4, px.px6)) return true;
  }
  const bool is_dark = rows.limit && ink_per_row(letter) > *rows.limit;
  if (is_dark && difference.is_within(rows.tolerance.width, rows.tolerance.height, px.px6)) return true;
  // Not exceeding the limit doesn't prove a letter regular, so the decision is left to the
  // caller's other tests.
  return {};
}

// Letters must exceed the limit. For densities from 58 to 66, a regular character gives 67, which
// none of them passes, and a bold one gives 57, which all of them pass.
int CharacterInk::density_limit() const {
  if (weight == FontWeight::regular) return cut.high + 1;
  return weight == FontWeight::bold ? cut.low - 1 : cut.position;
}

// The ring must not be empty, since its first letter stands for the character. Corrected densities
// are written back to the letters, so later steps see them too.
CharacterInk measure_character_ink(std::span<FCON_LETTER> letters, const LetterRing& ring, const FONT_GROUP& font,
                                   const CImage& image, const BOLD_LENGTHS& px) {
  HISTOGRAM widths(1, 100), heights(1, 100);
  int italic = 0;
  for (const int i : ring) {
    FCON_LETTER& letter = letters[i];
    if (touches_neighbour(letters, i)) letter.ink_percent = contour_ink_density(letter, image);
    widths.add(letter.width);
    heights.add(letter.height);
    italic += letter.style.has(LetterStyle::Italic);
  }
  const InkSize usual{widths.mode(), heights.mode()};
  HISTOGRAM rows(1, 100), densities(1, 100);
  for (const int i : ring) {
    const FCON_LETTER& letter = letters[i];
    const InkSize difference = usual.difference({letter.width, letter.height});
    // Ink per row is taken only from letters closer to the usual size than density requires.
    if (difference.is_within(px.px4, px.px4, px.px6)) rows.add(ink_per_row(letter));
    if (difference.is_within(px.px6, px.px6, px.px9)) densities.add(letter.ink_percent);
  }
  // When more than half of the letters are italic, a wider gap is needed to separate them.
  const int least_gap = 2 * italic > static_cast<int>(ring.size()) ? 7 : 5;
  const FCON_LETTER& first = letters[ring[0]];
  CharacterInk character{.ring = &ring,
                         .font = &font,
                         .usual = usual,
                         .rows = InkOfRows(rows, px),
                         .cut = fcon_density_cut(densities, least_gap, is_capital(first)),
                         .samples = densities.total_count()};
  if (character.samples >= 2) character.weight = weight_of(character, first.code);
  return character;
}

}  // namespace tevk
