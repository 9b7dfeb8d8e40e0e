/*
 * Looks up what the box file has at the place of a piece, and offers this to recognition as a
 * classifier and a chopper. plug_in_known_letters enters both; from then on the classifier answers
 * with known_letter_codes, and the chopper looks for a column to cut at between a pair of letters.
 */
#include "tools/cgtest/known_letter_plugins.h"

#include <cstdlib>

#include "engine/chop/letter_box_cut.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/known_letters.h"
#include "engine/recog/classifier_set.h"

namespace tevk {
namespace {

constexpr int kTolerance = 2;  // pixels by which each side of a piece may lie off its letter's

CHOICE_SOURCE pclass_open(const ClassifierSetup&) { return CHOICE_SOURCE::GTRUTH; }

void pclass_classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  const std::u16string codes = known_letter_codes(input.result);
  // A choice is added even where no letter is found; it then holds kRejectCode.
  choices.append_at_end(choice_new(choice_init_codes(CHOICE_SOURCE::GTRUTH, kNoScore, codes)));
}

std::optional<ChopperCut> pchop_chop_blob(const ChopperInput& input, const PIXELS& image) {
  const LetterPair<XY_RECORD> letters = known_letters_find_pair(box_file_letters(), input.cell.box);
  // The second letter may be missing, and the column is then chosen with the first one alone.
  if (!letters.first) return {};
  const I2BOX next = letters.second ? letters.second->box() : I2BOX();
  const auto cut = choose_split_column(letters.first->box(), letters.second ? &next : nullptr, input, image);
  if (!cut) return {};
  return ChopperCut{.start = cut->start, .vector = cut->vector, .side = cut->side(), .chain = {}};
}

enum class LetterMatch { none, part, same };

/// Whether a piece of the image is a known letter or a part of it.
LetterMatch known_letter_match(const I2BOX& piece, const I2BOX& letter) {
  const auto are_near = [](int a, int b) { return std::abs(a - b) <= kTolerance; };
  // Tested before the part, since a piece that matches on four sides also fits into the grown box
  // below. With a letter's left side at 100, a piece may begin from 98 to 102.
  if (are_near(piece.left, letter.left) && are_near(piece.right, letter.right) && are_near(piece.top, letter.top) &&
      are_near(piece.bottom, letter.bottom)) {
    return LetterMatch::same;
  }
  I2BOX around = letter;
  around.outset(kTolerance, kTolerance);
  return around.contains(piece) ? LetterMatch::part : LetterMatch::none;
}

}  // namespace

// The first letter that the piece matches or is a part of decides. A full match also sets the
// reference flag on the piece, which is why it isn't const; a part leaves the flag alone.
std::u16string known_letter_codes(CHAR_RESULT& piece) {
  for (const XY_RECORD* letter : box_file_letters().overlapping(piece.box)) {
    switch (known_letter_match(piece.box, letter->box())) {
      case LetterMatch::same:
        piece.flags.set(ResultFlag::reference);
        return std::u16string(engine_code_text(letter->code));
      case LetterMatch::part:
        return {kSplitCode};
      case LetterMatch::none:
        break;
    }
  }
  return {kRejectCode};
}

void plug_in_known_letters() {
  class_mgr().plugin(CHOICE_SOURCE::GTRUTH) = {.open = pclass_open, .classify_outlines = pclass_classify};
  chopper_registry()[kKnownLetterChop].image_cut = pchop_chop_blob;
}

}  // namespace tevk
