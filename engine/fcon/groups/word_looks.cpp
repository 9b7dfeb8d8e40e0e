/*
 * Gives each letter the look of its word and tells whether two looks can belong together. The
 * x-height comes from the whole line, the face from the word if its letters agree and otherwise
 * from the line.
 */
#include "engine/fcon/groups/word_looks.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/groups/letter_rings.h"

namespace tevk {
namespace {

/// None when the letters don't agree.
FaceForm common_face(std::span<const FCON_LETTER> letters) {
  const auto serif = std::ranges::count(letters, FaceForm::serif, &FCON_LETTER::face_form);
  const auto sans_serif = std::ranges::count(letters, FaceForm::sans_serif, &FCON_LETTER::face_form);
  // 5 against 2 is enough, 4 against 2 isn't.
  if (serif >= 2 && serif > 2 * sans_serif) return FaceForm::serif;
  return sans_serif >= 2 && sans_serif > 2 * serif ? FaceForm::sans_serif : FaceForm::none;
}

int mean_x_height(std::span<const FCON_LETTER> letters) {
  constexpr int kLeastLetters = 10;
  int sum = 0;
  int count = 0;
  for (const FCON_LETTER& letter : letters) {
    if (!x_height_letter_test(letter)) continue;
    sum += letter.height;
    ++count;
  }
  // 64ths keep the fraction: 10 letters with 205 pixels in all give 1312, which is 20.5 pixels.
  return count < kLeastLetters ? 0 : 64 * sum / count;
}

}  // namespace

std::vector<WORD_LOOK> looks_of_words(const GALLEY& galley) {
  std::vector<WORD_LOOK> looks(galley.batch_size);
  for (const BATCH_LINE& line : lines_of(galley)) {
    const std::span<const FCON_LETTER> letters = galley.batch().subspan(line.first, line.last - line.first);
    const WORD_LOOK look{common_face(letters), mean_x_height(letters)};
    for (int start = line.first, end; start < line.last; start = end) {
      // One past the word's last letter, so it serves as the end of the range and the start of the
      // next word.
      end = word_end_of(galley, start) + 1;
      const FaceForm face = common_face(galley.batch().subspan(start, end - start));
      std::fill(looks.begin() + start, looks.begin() + end,
                face == FaceForm::none ? look : WORD_LOOK{face, look.x_height});
    }
  }
  return looks;
}

bool may_share_font(const WORD_LOOK& a, const WORD_LOOK& b) {
  if (a.face != FaceForm::none && b.face != FaceForm::none && a.face != b.face) return false;
  // Type of 11 points is a tenth larger than that of 10.
  constexpr int kSameSize = 8;  // percent
  // A height of 0 tells nothing and passes. The limit is taken from `b`, so the order matters
  // close to it: 92 against 100 passes, 100 against 92 doesn't.
  return a.x_height == 0 || b.x_height == 0 || 100 * std::abs(a.x_height - b.x_height) <= kSameSize * b.x_height;
}

}  // namespace tevk
