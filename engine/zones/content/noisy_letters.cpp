/*
 * Compares the height and the foot of letters with what their character should have at their font
 * size, and gathers those that are far off into runs of neighbours. Marking happens in the same
 * pass that builds the runs. Deletion waits until the pass is over, because it shifts the numbers
 * that the runs hold.
 */
#include "engine/zones/content/noisy_letters.h"

#include <cmath>
#include <ranges>
#include <string_view>
#include <vector>

#include "host/base/host_settings.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// In shares of the font size.
struct LetterPlace {
  double height = 0;
  double depth = 0;  // of its foot below the baseline
};

LetterPlace place_of(const LETTER& letter) {
  constexpr struct {
    int size;  // as ChrUSizeAttrib tells
    LetterPlace place;
  } kPlaces[] = {{2, {0.3333, 0.15}}, {4, {0.7143, 0}}, {6, {1, 0.15}},    {7, {1, 0.29}}, {8, {0.3333, -0.5}},
                 {12, {1, 0}},        {14, {1, 0}},     {15, {1.2, 0.15}}, {28, {1.3, 0}}};
  const int size = ChrUSizeAttrib(letter.code).value_or(0);
  const bool is_long_f = letter.code == u'f' && letter.height > 1.15 * letter.font_size;
  if ((size == 12 || size == 14) && (letter.code == u'j' || is_long_f)) return {1.3, 0.29};
  for (const auto& row : kPlaces) {
    if (row.size == size) return row.place;
  }
  return {};
}

bool has_own_size(const LETTER& letter) {
  constexpr std::u16string_view kSigns = u"*+-.<=>^_~/\\—–·•▪❑❖➢✓♦⇒◊►■∎«»";
  return kSigns.find(letter.code) == kSigns.npos &&
         !letter.style.has_any(Flags(LetterStyle::Subscript) | LetterStyle::Superscript | LetterStyle::DropCapital);
}

}  // namespace

double letter_size_deviation(const LETTER& letter) {
  const auto [height, depth] = place_of(letter);
  return std::abs(letter.height - height * letter.font_size) +
         std::abs(letter.bottom() - (depth * letter.font_size + letter.baseline));
}

void delete_letter_runs(CLetterCont& letters, std::span<const LetterRun> runs) {
  // From the last run to the first, so that the numbers of the runs before it still hold. The runs
  // must be in ascending order and must not overlap.
  for (const auto& [first, count] : std::views::reverse(runs)) letters.DeleteLetters(first, count);
}

void remove_noisy_letters(CLetterCont& letters) {
  std::vector<LetterRun> runs;
  bool goes_on = false;
  for (int i = 0; i < letters.size(); ++i) {
    LETTER& letter = letters.GetText()[i];
    if (letter.is_space()) {
      // A space with some width keeps a run open but doesn't lengthen it: noisy letters at 3 and 5
      // with such a space at 4 give the run {3, 3}, while spaces after the last noisy letter stay
      // out.
      goes_on = goes_on && letter.width > 0;
      continue;
    }
    // At font size 40 the two deviations must add up to more than 20.
    const bool is_noisy = has_own_size(letter) && 2 * letter_size_deviation(letter) > letter.font_size;
    if (is_noisy) {
      letter.marks.set(LetterMark::Noisy);
      if (!goes_on) runs.push_back({i, 0});
      runs.back().count = i + 1 - runs.back().first;
    }
    goes_on = is_noisy;
  }
  if (postprocess_noisy) delete_letter_runs(letters, runs);
}

}  // namespace tevk
