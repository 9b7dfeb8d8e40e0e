/*
 * Measures the gap between two neighbours once between their edges and once as if reaching letters
 * had their usual widths, and sets both against the usual gaps of their fonts. The constructor
 * does all the measuring; the tests afterwards only compare the stored values.
 */
#include "engine/recog/spacing/gap_measure.h"

#include <algorithm>
#include <string_view>

#include "engine/chop/word_gap.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD spacing_gap_z_margin{1.45};

/// The width that a character of the kind usually has in its font; else its own.
float nominal_width(const SpacedCharacter& character, std::u16string_view reaching) {
  const CHOICE& choice = character.choice;
  if (choice.code_count == 1 && reaching.find(choice.codes[0]) != reaching.npos) {
    const ClassWidth usual = fonttab_word_class_width(page_fonts(), choice, character.word);
    if (usual.width != 0) return usual.width;
  }
  return static_cast<float>(character.result.box.width());
}

/// Puts letters whose ends reach out into the room that they usually take.
float gap_with_slant_correction(float gap, const SpacedCharacter& left, const SpacedCharacter& right) {
  const I2BOX& left_box = left.result.box;
  const I2BOX& right_box = right.result.box;
  // Swaps the distance between the boxes for one between usual widths, the left letter keeping its
  // left edge and the right one its right edge. Boxes 10..20 and 25..35 with widths 8 and 10 turn
  // a gap of 5 into 7.
  return gap - static_cast<float>(right_box.left - left_box.right) +
         (static_cast<float>(right_box.right) - nominal_width(right, u"jy")) -
         (static_cast<float>(left_box.left) + nominal_width(left, u"cfrt"));
}

}  // namespace

GAP_MEASURE::GAP_MEASURE(const SpacedCharacter& left, const SpacedCharacter& right, const POLY_REGN& region,
                         float digit_width, float outer_gap)
    : by_edges(
          static_cast<float>(word_gap({left.result, left.word.font}, {right.result, right.word.font}, region.groups))),
      usual(pair_space_threshold(left, right, region, digit_width, outer_gap)) {
  const TEXT_LINE* line = left.word.start->text_line;
  if (line && line->flags.has(TextLineFlag::fixed_pitch)) {
    // On a fixed-pitch line neither measure gets the correction, and overlapping boxes count as 0.
    by_widths = static_cast<float>(std::max(right.result.box.left - left.result.box.right, 0));
    return;
  }
  // Has to precede the correction of by_edges, or by_widths would receive it twice.
  by_widths = gap_with_slant_correction(by_edges, left, right);
  if (language_group_flags() & kCyrillicLanguages) return;
  by_edges += usual.correction;
  by_widths += usual.correction;
}

bool GAP_MEASURE::is_far_from_letter_gaps() const {
  // The smaller of the two decides, so both measures must lie that far out.
  return std::min(over_letter_gaps(by_edges), over_letter_gaps(by_widths)) > spacing_gap_z_far;
}

float GAP_MEASURE::margin() { return static_cast<float>(spacing_gap_z_margin); }

}  // namespace tevk
