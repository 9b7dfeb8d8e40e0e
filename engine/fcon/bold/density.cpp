/*
 * Marks bold letters by comparing the ink of each character within its font and then across fonts.
 * For every character the letters are split by font, measured, and classified one by one: first by
 * ink per row, then by density, and last against the knowledge base. Characters of fonts that
 * aren't dark are kept and compared between two to four fonts, where the darker font may be the
 * bold one. Marks are only ever set here, not cleared, so a later step can't take back an earlier
 * one.
 */
#include <algorithm>
#include <vector>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/character_ink.h"
#include "engine/fcon/groups/letter_rings.h"
#include "engine/fcon/shapes/run_measures.h"
#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// Fonts above this many percent of ink are dark.
constexpr int kDarkFont = 55;

/// How far a letter is from the usual size, and its density. Of letters that weren't parted, and so share their box, it
/// is that of a usual letter where the box begins.
struct Density {
  InkSize difference;
  int percent;
};
Density density_of(std::span<const FCON_LETTER> letters, int index, const CharacterInk& character, const CImage& image,
                   const BOLD_LENGTHS& px) {
  const FCON_LETTER& letter = letters[index];
  Density density{character.difference(letter), letter.ink_percent};
  // Only a box much wider or narrower than usual is looked at again; equal left edges with a
  // neighbour then show that the two share it.
  if (density.difference.width <= px.px6) return density;
  const bool before_other = index + 1 < static_cast<int>(letters.size()) && letters[index + 1].left == letter.left;
  if (!before_other && (index == 0 || letters[index - 1].left != letter.left)) return density;
  FCON_LETTER part = letter;
  part.left += before_other ? 0 : 1;
  // Kept within the image, since the usual width may reach beyond its right edge.
  part.width = std::min(character.usual.width + 1, image.x_size() - part.left);
  measure_letter_ink(part, image);
  density.percent = percent_of(part.black_pixels, character.usual.width * part.height);
  // Set to the greatest width difference that classify_by_density accepts, so the shared box no
  // longer rules the letter out. As the sum is limited to px9, the height may still differ by px9
  // - px6 at most.
  density.difference.width = px.px6;
  return density;
}

void make_bold(std::span<FCON_LETTER> letters, const CharacterInk& character, int limit) {
  for (const int i : *character.ring)
    if (letters[i].ink_percent > limit) letters[i].status.set(LetterStatus::bold);
}

/// Marks the letters of a font that is darker than a regular one all over.
bool compare_densities(std::span<FCON_LETTER> letters, const CharacterInk& regular, const CharacterInk& bold) {
  const bool is_darker = bold.font->ink_percent > regular.font->ink_percent + 10;
  // The ranges must not overlap, and the darker font must not itself hold two kinds of letters.
  if (!is_darker || bold.cut.separates || bold.cut.low <= regular.cut.high) return false;
  // With regular letters up to 52 percent, the limit is 53 and marking starts at 54. The result is
  // true even if no letter exceeds it, which keeps the comparison by rows from running.
  make_bold(letters, bold, regular.cut.high + 1);
  return true;
}

void compare_ink_of_rows(std::span<FCON_LETTER> letters, const CharacterInk& regular, const CharacterInk& bold) {
  const InkSize difference = bold.usual.difference(regular.usual);
  // Neither peak is sure to be the higher: with three letters each at 5 and 6, the climb from
  // below ends at 6 and the one from above at 5.
  const int darkest_regular = std::max(regular.rows.first_peak, regular.rows.last_peak);
  const int lightest_bold = std::min(bold.rows.first_peak, bold.rows.last_peak);
  if (difference.is_within(2, 2, 4) && lightest_bold >= darkest_regular + 2 && bold.font->ink_percent >= 41)
    make_bold(letters, bold, darkest_regular);
}

/// One character in up to four fonts: the darkest may be the bold one of another.
void compareGroupsOfCharacter(std::span<FCON_LETTER> letters, std::vector<CharacterInk> characters,
                              const BOLD_LENGTHS& px) {
  // The size of the fonts is meant here, not that of the letters: InkSize merely carries x-height
  // and capital height.
  const auto have_same_size = [&](const CharacterInk& a, const CharacterInk& b) {
    const InkSize difference =
        InkSize{a.font->x_height, a.font->cap_height}.difference(InkSize{b.font->x_height, b.font->cap_height});
    return difference.is_within(px.px3, px.px3, px.px5);
  };
  const auto is_lighter = [](const CharacterInk& a, const CharacterInk& b) {
    return a.font->ink_percent < b.font->ink_percent;
  };
  const auto compare_two = [&](const CharacterInk& a, const CharacterInk& b) {
    const bool is_first_bold = is_lighter(b, a);
    const CharacterInk& regular = is_first_bold ? b : a;
    const CharacterInk& bold = is_first_bold ? a : b;
    // Fonts of different sizes skip the comparison of densities, and pairs that it doesn't settle
    // go on to the one by rows.
    if (!have_same_size(a, b) || !compare_densities(letters, regular, bold))
      compare_ink_of_rows(letters, regular, bold);
  };
  if (characters.size() == 2) {
    compare_two(characters[0], characters[1]);
  } else if (characters.size() == 3) {
    std::swap(characters[0], *std::ranges::max_element(characters, is_lighter));
    const CharacterInk& darkest = characters[0];
    // A tie for the darkest leaves no single candidate for bold.
    if (!is_lighter(characters[1], darkest) || !is_lighter(characters[2], darkest)) return;
    for (const int other : {1, 2})
      if (have_same_size(characters[other], darkest)) {
        // Only the first font of the same size is compared, whatever the outcome.
        compare_densities(letters, characters[other], darkest);
        return;
      }
  } else if (characters.size() == 4) {
    // The partition returns the slanted part. Two there means two upright ones in front, so each
    // pair below has one kind of slant, and the order within it is kept.
    const auto slanted = std::ranges::stable_partition(
        characters, [](const CharacterInk& character) { return character.font->slant < kSlanted; });
    if (slanted.size() != 2) return;
    compare_two(characters[0], characters[1]);
    compare_two(characters[2], characters[3]);
  }
}

}  // namespace

void CBold::classifyByDensity() {
  for (const LetterRing& ring : letter_slot_rings(state_)) {
    // The measured characters point into these rings, which therefore have to live until the
    // comparison at the end of the loop body.
    const std::vector<LetterRing> rings = ring_split_by_group(state_.galley, ring);
    std::vector<CharacterInk> characters;
    for (const LetterRing& of_font : rings) {
      const int group = letters()[of_font[0]].group;
      if (group <= 0) continue;
      CharacterInk character = measure_character_ink(letters(), of_font, font(group), state_.image, px_);
      // Has to come before the letters are classified, as it may change the weight they are judged
      // by.
      count_pair(character);
      for (const int i : of_font) classify_by_density(i, character);
      if (character.samples > 0 && character.font->ink_percent <= kDarkFont) characters.push_back(character);
    }
    compareGroupsOfCharacter(letters(), std::move(characters), px_);
  }
}

void CBold::count_pair(CharacterInk& character) {
  ++pairs_;
  if (character.samples >= 2 && !character.cut.separates) {
    const auto regular_marks = std::ranges::count_if(
        *character.ring, [&](int i) { return letters()[i].status.has(LetterStatus::against_bold); });
    // Many letters already marked against bold overrule the measured weight: more than 25 in a
    // ring of 100, more than 20 in one of 40.
    if (regular_marks > std::max<int>(character.ring->size() / 4, 20)) character.weight = FontWeight::regular;
  }
  if (character.cut.separates) return;
  ++pairs_without_cut_;
  if (character.samples < 2) return;
  pairs_raised_ += character.weight == FontWeight::regular;
  pairs_lowered_ += character.weight == FontWeight::bold;
}

// A decision by rows is final. Density is used from two samples on, and only if the font is dark
// or the weight isn't plainly regular.
void CBold::classify_by_density(int index, const CharacterInk& character) {
  FCON_LETTER& letter = letters()[index];
  if (const auto is_bold = character.is_bold_by_rows(letter, px_)) {
    if (*is_bold) letter.status.set(LetterStatus::bold);
    return;
  }
  const bool is_dark = character.font->ink_percent > kDarkFont;
  const bool is_separated = character.cut.separates;
  if (character.samples >= 2 && (is_dark || character.weight != FontWeight::regular)) {
    const Density density = density_of(letters(), index, character, state_.image, px_);
    if (density.difference.is_within(px_.px6, px_.px6, px_.px9)) {
      const int limit = character.density_limit();
      if (density.percent > limit) letter.status.set(LetterStatus::bold);
      const bool tells_regular = is_separated && character.weight == FontWeight::mixed;
      // The mark against bold needs a dark font with two kinds of letters and a density strictly
      // below the limit; a letter right at the limit gets neither mark.
      if (is_dark && tells_regular && density.percent < limit && (character.cut.low < 51 || limit < 60))
        letter.status.set(LetterStatus::against_bold);
    }
    // A dark font with enough samples never reaches the knowledge base, even if the letter's size
    // kept it from being judged.
    if (is_dark) return;
  }
  if (!is_separated) testLetterByKnowledgeBase(index);
}

}  // namespace tevk
