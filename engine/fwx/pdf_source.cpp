/*
 * Answers with letters whose codes are already known instead of recognizing shapes. pdf_open loads
 * them into one shared store, pdf_alternatives looks up the letter at a box there, and closing
 * empties it.
 */
#include <algorithm>

#include "engine/fwx/fwx_source.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/known_letters.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

KNOWN_LETTERS& page_letters() {
  static KNOWN_LETTERS letters;
  return letters;
}

CHOICE_SOURCE pdf_open(const ClassifierSetup& setup) {
  // Without letters in the setup the earlier ones stay.
  if (!setup.letters.empty()) pdf_set_letter_source(setup.letters);
  return CHOICE_SOURCE::PDF;
}

/// How much of a letter lies in the box.
float share_in_box(const LETTER& letter, const I2BOX& box) {
  const I2BOX at = letter.box();
  // Measured by the letter's area, not the box's: 30 of 40 pixels inside give 0.75, however large
  // the box is. A letter without area counts as 0.
  return at.area() > 0 ? static_cast<float>(rect_box_overlap_area(at, box)) / static_cast<float>(at.area()) : 0;
}

/// The letter that lies in the box more than any other, and by more than half.
char16_t letter_in_box(const I2BOX& box) {
  char16_t code = kRejectCode;
  float largest_share = 0;
  for (const LETTER* letter : known_letters_alternatives(page_letters(), box).candidates) {
    const float share = share_in_box(*letter, box);
    // Of equal shares the first one wins.
    if (share <= largest_share) continue;
    largest_share = share;
    if (share > 0.5f && letter->code >= kSpaceCode) code = letter->code;
  }
  return code;
}

void pdf_alternatives(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  // One choice is added even when no letter fits; it then holds kRejectCode.
  choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::PDF, 0, letter_in_box(input.result.box))));
}

}  // namespace

ClassifierPlugin pdf_plugin() {
  // Closing loads the empty list directly, since pdf_open passes over one.
  return {.open = pdf_open,
          .classify_outlines = pdf_alternatives,
          .close = [] { pdf_set_letter_source({}); },
          .takes_threads = true};
}

void pdf_set_letter_source(std::span<const LETTER> letters) { known_letters_load(page_letters(), letters); }

}  // namespace tevk
